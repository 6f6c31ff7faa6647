import type { TextStyle } from 'react-native'

export const EDITORIAL_SERIF_FONT = 'serif'

const ITALIC: TextStyle = { fontFamily: EDITORIAL_SERIF_FONT, fontStyle: 'italic' }

/** English accents are set in italics. Chinese has none, and stays upright. */
export const editorialAccent = (locale: string) => (locale === 'en' ? ITALIC : undefined)
