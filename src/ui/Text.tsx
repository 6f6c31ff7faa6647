import { createContext, use } from 'react'
import type { ReactNode } from 'react'
import { StyleSheet, Text as PlatformText } from 'react-native'
import type { TextProps as PlatformTextProps } from 'react-native'
import { fonts } from '@/platform/fonts'
import { cn } from './classNames'
import { Slot } from './Slot'

export type Typography =
  | 'display'
  | 'heading'
  | 'subheading'
  | 'title'
  | 'label'
  | 'prose'
  | 'body'
  | 'detail'
  | 'footnote'
  | 'caption'
  | 'micro'
export type TextWeight = 'regular' | 'medium' | 'semibold' | 'bold'

/** Classes that a control hands to every text inside it. */
export const TextClassContext = createContext<string | undefined>(undefined)

/** A text grows with the system's text size, up to this many times its own. Beyond, controls would burst. */
export const LARGEST_TEXT_SCALE = 2
/** For the texts inside. In a picture they have no room to grow. */
export const TextScaleContext = createContext(LARGEST_TEXT_SCALE)

export type TextProps = PlatformTextProps & {
  typography?: Typography
  weight?: TextWeight
  /** The language of the text. Latin scripts get letter spacing; it also picks the right Han glyphs. */
  language?: string
  className?: string
  /** Draws the single child element in the text's place, with its looks. */
  asChild?: boolean
  children?: ReactNode
}

const WEIGHT_CLASSES = {
  regular: 'font-normal',
  medium: 'font-medium',
  semibold: 'font-semibold',
  bold: 'font-bold',
} as const satisfies Record<TextWeight, string>

// Written out, because the styling engine looks for whole class names in the sources.
const TYPOGRAPHY_CLASSES = {
  display: ['text-ui-display', 'tracking-ui-display'],
  heading: ['text-ui-heading', 'tracking-ui-heading'],
  subheading: ['text-ui-subheading', 'tracking-ui-subheading'],
  title: ['text-ui-title', 'tracking-ui-title'],
  label: ['text-ui-label', 'tracking-ui-label'],
  prose: ['text-ui-prose', 'tracking-ui-prose'],
  body: ['text-ui-body', 'tracking-ui-body'],
  detail: ['text-ui-detail', 'tracking-ui-detail'],
  footnote: ['text-ui-footnote', 'tracking-ui-footnote'],
  caption: ['text-ui-caption', 'tracking-ui-caption'],
  micro: ['text-ui-micro', 'tracking-ui-micro'],
} as const satisfies Record<Typography, readonly [string, string]>

const LATIN_LANGUAGES = new Set(
  'en de es et fr hr id lt lv ms pt sk tr vi ceb cs da fi fil hu it jv nb nl pl ro sv uz'.split(
    ' ',
  ),
)

export function Text({
  typography,
  weight,
  language,
  className,
  style,
  asChild = false,
  children,
  ...rest
}: TextProps) {
  const inherited = use(TextClassContext)
  const maxFontSizeMultiplier = use(TextScaleContext)
  const [size, tracking] = typography ? TYPOGRAPHY_CLASSES[typography] : []
  const classes = cn(
    'text-ink text-ui-label font-normal',
    inherited,
    size,
    weight && WEIGHT_CLASSES[weight],
    usesTextTracking(language) && tracking,
    className,
  )
  const props = {
    // The browser picks Chinese or Japanese forms of a character by this, a phone by the face below.
    ...(language !== undefined && { lang: language }),
    maxFontSizeMultiplier,
    ...rest,
    className: classes,
    style: [typography && EXACT_LINES, style, language === 'ja' && japaneseFace(classes, style)],
  }
  if (asChild) return <Slot {...props}>{children}</Slot>
  return <PlatformText {...props}>{children}</PlatformText>
}

/** Android adds room above and below the glyphs, which our line heights already hold. */
const EXACT_LINES = { includeFontPadding: false }

/** In place of the system's face. Texts with a face of their own keep it. */
function japaneseFace(classes: string, style: PlatformTextProps['style']) {
  if (!fonts.japanese) return undefined
  const { fontFamily = 'sans-serif', fontWeight } = StyleSheet.flatten(style) ?? {}
  if (fontFamily !== 'sans-serif') return undefined
  // The classes name a face of our Latin font for each weight, which this one takes the place of.
  const [, weight = 'normal'] = /\bfont-(medium|semibold|bold)\b/.exec(classes) ?? []
  return { fontFamily: fonts.japanese, fontWeight: fontWeight ?? FONT_WEIGHTS[weight] }
}

const FONT_WEIGHTS: Readonly<Record<string, '400' | '500' | '600' | '700'>> = {
  normal: '400',
  medium: '500',
  semibold: '600',
  bold: '700',
}

/** Letters of Latin scripts are spaced; Han characters and kana already stand apart. */
export function usesTextTracking(language?: string): boolean {
  return LATIN_LANGUAGES.has((language ?? '').toLowerCase().split(/[-_]/)[0] ?? '')
}
