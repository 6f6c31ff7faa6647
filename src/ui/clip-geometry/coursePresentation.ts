export const COURSE_MODE_SIZE = { width: 72, height: 60 } as const

export const COURSE_WORD_ORDER = {
  fontSize: 20,
  lineHeight: 28,
  minimumWidth: 48,
  radius: 16,
  border: 2,
  lip: 4,
  minimumGap: 4,
  maximumGap: 8,
  minimumPadding: 6,
  maximumPadding: 12,
  spacingSteps: 6,
  bankTopSpace: 16,
} as const

export const COURSE_VIDEO_LAYOUT = {
  minimumTopRatio: 0.13,
  heightRatio: 0.3,
  expanded: { minimumWidth: 390, minimumHeight: 810, heightRatio: 0.32 },
} as const

export const COURSE_FEED_LAYOUT = {
  top: 8,
  side: 12,
  /** Kept free on a page that has no header of its own. */
  headerReserve: 8 + COURSE_MODE_SIZE.height + 8,
} as const

export const COURSE_GAP_SENTENCE = {
  fontSize: 19,
  textPaddingTop: 8,
  textPaddingBottom: 8,
  underline: 2,
  tokenGap: 8,
  /** A blank is as wide as this. */
  blankSample: 'oooooo',
} as const

export const COURSE_TAP_COMPLETE = {
  minimumWidth: 48,
  minimumHeight: 52,
  radius: 16,
  border: 2,
  lip: 4,
  minimumPadding: 6,
  maximumPadding: 12,
  minimumGap: 4,
  maximumGap: 8,
  bankTopSpace: 16,
  moveDuration: 200,
  decelerationFactor: 1.5,
} as const

/** The share of the window's height that a lesson's video gets. */
export function courseVideoHeightRatio(windowWidth: number, windowHeight: number): number {
  const { expanded, heightRatio } = COURSE_VIDEO_LAYOUT
  const roomy = windowWidth >= expanded.minimumWidth && windowHeight >= expanded.minimumHeight
  return roomy ? expanded.heightRatio : heightRatio
}

/** Sizes of a reading page on a window whose shorter side is 300. */
const READING_BASE = {
  side: 16,
  top: 20,
  bottom: 20,
  titleGap: 8,
  sectionGap: 20,
  bullet: 8,
  bulletTop: 6,
  bulletGap: 8,
  tagHeight: 22,
  tagInset: 6,
  tagRadius: 11,
  examplePadding: 16,
  wordSize: 38,
  exampleRadius: 10,
  exampleTitleGap: 8,
  exampleListTop: 4,
  exampleTranslationTop: 12,
  exampleEntryTop: 24,
  exampleTextSide: 16,
  exampleIcon: 20,
  audioSize: 48,
  audioTop: 16,
  bodySize: 12,
  tagSize: 10,
  headingSize: 16,
  japaneseSize: 14,
  wordMeaningSize: 14,
} as const

export type CourseReadingGeometry = Readonly<
  Record<keyof typeof READING_BASE | 'paragraphVertical', number>
>

/** A reading page grows with the window, in steps of 30 points of its shorter side. */
export function courseReadingGeometry(
  windowWidth: number,
  windowHeight: number,
): CourseReadingGeometry {
  const steps = Math.floor(Math.min(windowWidth, windowHeight) / 30) * 30
  const scale = Math.min(1080, Math.max(300, steps)) / 300
  const scaled = Object.entries(READING_BASE).map(([name, size]) => [name, size * scale])
  return { ...Object.fromEntries(scaled), paragraphVertical: 4 } as CourseReadingGeometry
}
