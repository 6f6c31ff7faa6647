import { createElement, Fragment } from 'react'
import type { TextStyle } from 'react-native'
import type { TextMeasure } from './contract'
import { createTextMeasure } from './createTextMeasure'
import { cssColor } from './cssColor'

let context: CanvasRenderingContext2D | null = null

/** The face, and for what it lacks the Japanese and Chinese faces of the page, as heavy as it is. */
const cssFace = (name: string) => ({
  fontFamily: `"${name}", var(--han-faces, sans-serif)`,
  fontWeight: /_(\d{3})/.exec(name)?.[1] ?? (/bold/i.test(name) ? '700' : '400'),
})

const own = createTextMeasure({
  // A canvas measures with the faces of the page, and doesn't make it compute a layout.
  widthMeasure({ fontFamily, fontSize }) {
    context ??= document.createElement('canvas').getContext('2d')
    if (!context) throw new Error('This browser cannot measure text.')
    const canvas = context
    const face = cssFace(fontFamily)
    const page = getComputedStyle(document.documentElement)
    const hanFaces = page.getPropertyValue('--han-faces') || 'sans-serif'
    // A canvas reads no variables of the page.
    const families = face.fontFamily.replace(/var\(.*\)/, hanFaces)
    canvas.font = `${face.fontWeight} ${fontSize}px ${families}`
    return (text) => canvas.measureText(text).width
  },
  faceStyle: (name) => cssFace(name) as TextStyle,
})

export const textMeasure: TextMeasure = {
  ...own,
  // Texts have no colour of their own for what is selected here.
  NativeSelectableText(props) {
    const background = cssColor(props.selectionColor)
    const rule = `[data-testid="selectable-text"] ::selection { background: ${background} }`
    const text = createElement(own.NativeSelectableText, props)
    return createElement(Fragment, null, createElement('style', null, rule), text)
  },
}
