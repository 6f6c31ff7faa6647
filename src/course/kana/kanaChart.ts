const type = (fontSize: number) => ({ fontSize, lineHeight: fontSize * 1.448 })

const strokeBlock = { controlMinHeight: 48, dialogGap: 16, strokeSide: 120, afterStroke: 12 }

/** Lengths in points, `…Ms` in milliseconds, curves the four values of a cubic Bézier. */
export const KANA_CHART = {
  visibleOpacity: 1,
  hiddenOpacity: 0,

  side: 16,
  /** Kept free for the back button and the katakana switch. */
  standaloneTop: 72,
  tabHeight: 48,
  indicator: 2,
  minimumIndicator: 24,
  afterTabs: 32,
  rowGap: { clear: 8, voiced: 8, contracted: 12 },
  noGap: 0,
  bottomSpace: { clear: 0, voiced: 64, contracted: 64 },
  cellMargin: 4,
  cellRadius: 12,
  cellVertical: 12,
  switchTop: 10,
  back: { top: 10, side: 16, target: 40 },

  glyph: type(20),
  katakana: type(16),
  romaji: type(18),
  description: type(16),
  tab: type(15),
  controlLabel: type(14),
  dialogGlyph: type(32),

  enterMs: 500,
  enterDelayMs: 200,
  /** The delay that each further cell adds. */
  enterStepMs: 20,
  motion: {
    enterCurve: [0, 0, 0.58, 1],
    strokeCurve: [0.42, 0, 0.58, 1],
    dialogCurve: [0.25, 0.1, 0.25, 1],
    dialogReverseCurve: [0.75, 0, 0.75, 0.9],
  },

  switchMs: 600,
  switch: {
    width: 130,
    height: 40,
    padding: 5,
    radius: 50,
    thumbBox: 40,
    thumb: 30,
    travel: 80,
    labelOnInset: 5,
    labelOffInset: 10,
    labelTravel: 10,
    dragSlop: 18,
    label: type(14),
  },

  ...strokeBlock,
  borderWidth: 1,
  /** Strokes and the pen are measured in the drawing's own units. */
  strokeWidth: 3,
  penRadius: 8,
  penOpacity: 200 / 255,
  gridWidth: 1,
  gridAlpha: 0.3,
  /** How long all strokes of a kana take together. */
  strokeMs: 3000,

  dialogMs: 300,
  dialogStartScale: 0.7,
  dialogEndScale: 1,
  dialogHiddenOpacity: 0,
  dialogVisibleOpacity: 1,
  /** How dark the backdrop is. */
  dialogOpacity: 138 / 255,
  dialogMaxWidth: 500,
  dialogOuterSide: 40,
  dialogOuterTop: 65,
  dialogOuterBottom: 10,
  dialogRadius: 22,
  dialogContentSide: 5,
  dialogFrameworkTop: 15,
  dialogTop: 8,
  dialogBottom: 24,
  replayGapMs: 100,
  /** Stands in for the drawing and its buttons while a replay begins, so it has to be as high. */
  replayPlaceholder:
    strokeBlock.controlMinHeight +
    strokeBlock.dialogGap +
    strokeBlock.strokeSide +
    strokeBlock.afterStroke,
  controlMinWidth: 64,
  controlPadding: 12,
  strokeControlsGap: 6,
  audioGap: 8,
  audioTop: 4,
  audioTarget: 48,
  audioIcon: 32,

  entry: { pressedOffset: 2 },
} as const

/** How strongly a cell is tinted after so many taps. */
export const kanaClickTint = (clicks: number): number => Math.min(10, 2 + clicks) / 10

export function kanaDialogPanelWidth(windowWidth: number): number {
  const { dialogMaxWidth, dialogOuterSide } = KANA_CHART
  return Math.max(0, Math.min(windowWidth, dialogMaxWidth) - 2 * dialogOuterSide)
}
