import { createTextMeasure } from './browserTextMeasure'

let context: CanvasRenderingContext2D | null = null

// A canvas measures with the faces of the page, and doesn't make it compute a layout.
export const textMeasure = createTextMeasure(({ fontFamily, fontSize }) => {
  context ??= document.createElement('canvas').getContext('2d')
  if (!context) throw new Error('This browser cannot measure text.')
  const canvas = context
  canvas.font = `${fontSize}px "${fontFamily}", sans-serif`
  return (text) => canvas.measureText(text).width
})
