import { createTextMeasure } from '../createTextMeasure'

/** From the space to the tilde, in thousandths of the type size, in the face of all notices: Inter SemiBold. */
const WIDTHS = [
  252, 321, 523, 644, 650, 1004, 663, 326, 373, 373, 540, 673, 319, 465, 319, 379, 660, 423, 623,
  636, 666, 612, 640, 576, 640, 640, 319, 329, 673, 673, 673, 543, 999, 728, 659, 737, 722, 605,
  588, 749, 746, 277, 580, 703, 565, 922, 759, 769, 645, 773, 652, 650, 660, 736, 728, 1020, 720,
  713, 652, 373, 379, 373, 481, 469, 351, 574, 624, 583, 624, 591, 389, 625, 612, 262, 262, 569,
  262, 900, 612, 609, 624, 624, 397, 549, 353, 612, 587, 839, 569, 588, 566, 455, 359, 455, 673,
]
const QUOTATION_MARKS: Readonly<Record<string, number>> = { '‘': 294, '’': 294, '“': 507, '”': 501 }
const USUAL_LETTER = 600
const FIRST_PUNCTUATION = 0x2000
/** The face lacks Japanese and Chinese, which are as wide as high. */
const FULL_WIDTH = 1000

function widthOf(character: string): number {
  const codePoint = character.codePointAt(0)!
  const usual = codePoint < FIRST_PUNCTUATION ? USUAL_LETTER : FULL_WIDTH
  return WIDTHS[codePoint - 0x20] ?? QUOTATION_MARKS[character] ?? usual
}

/** The names by which selectable texts ask for the faces that are loaded at the start. */
const LOADED_FACES: Readonly<Record<string, string>> = {
  'Inter-Regular': 'Inter_400Regular',
  'Inter-Bold': 'Inter_700Bold',
}

export const phoneTextMeasure = createTextMeasure({
  widthMeasure:
    ({ fontSize }) =>
    (text) =>
      (fontSize * Array.from(text).reduce((sum, character) => sum + widthOf(character), 0)) / 1000,
  faceStyle: (name) => ({ fontFamily: LOADED_FACES[name] ?? name }),
})
