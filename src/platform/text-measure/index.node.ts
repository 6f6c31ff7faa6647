import { createTextMeasure } from './createTextMeasure'

// There are no faces here: Japanese and Chinese characters are as wide as high, others half of it.
export const textMeasure = createTextMeasure({
  widthMeasure:
    ({ fontSize }) =>
    (text) => {
      const ems = [...text].map((character) => (character.codePointAt(0)! < 0x2e80 ? 0.5 : 1))
      return fontSize * ems.reduce((sum, width) => sum + width, 0)
    },
  faceStyle: (fontFamily) => ({ fontFamily }),
})
