import { createTextMeasure, cssFace } from './browserTextMeasure'

let context: CanvasRenderingContext2D | null = null

// A canvas measures with the faces of the page, and doesn't make it compute a layout.
export const textMeasure = createTextMeasure(({ fontFamily, fontSize }) => {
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
})
