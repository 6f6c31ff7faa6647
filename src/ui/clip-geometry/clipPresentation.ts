export const CLIP_MEDIA_PRESENTATION = {
  /** A landscape clip is shown as a band. Ratios are shares of the canvas height. */
  foregroundHeightRatio: 0.5,
  foregroundTopRatio: 0.2,
  /** Cut off the lower edge of every picture. */
  sourceBottomCropRatio: 0.14,
  /** Above the safe area. */
  utilityActionsBottom: 59,
  utilityActionsEnd: 12,
  subtitleActionGap: 8,
  subtitlePaddingHorizontal: 20,
  subtitlePaddingVertical: 16,
  utilityErrorBottom: 190,
} as const

/** Insets of the controls, and the windows that count as compact and large. */
export const CLIP_RAIL_PRESENTATION = {
  endInset: 20,
  verticalInset: 6,
  gap: 16,
  compactGap: 12,
  compactScreenHeight: 700,
  largeScreenMinWidth: 412,
  largeScreenMinHeight: 900,
} as const

/** The dots that show where the learner is among a word's clips. */
export const SCALING_DOTS_PRESENTATION = {
  /** For portrait clips; landscape ones have the dots right below the band. */
  topOffset: 8,
  inlineTopOffset: 13,
  inlineTopOffsetCompact: 9,
  inlineTopOffsetLarge: 17,
  height: 18,
  slotWidth: 11,
  activeSlotWidth: 18,
  /** With more clips, the dots become a window over them. */
  maxWindowDots: 5,
  maxViewportWidth: 62,
  activePillWidth: 14,
  activePillHeight: 5,
  fullSize: 5.5,
  /** Dots shrink towards an edge behind which there are more. */
  midSize: 4.2,
  edgeSize: 2.8,
  hiddenSize: 1.5,
  whisperGap: 8,
} as const

/** The timeline on which a clip is cut. */
export const PLAYBACK_WINDOW_PRESENTATION = {
  /** Also the width of a preview frame: the editor shows one each second. */
  pxPerSecond: 50,
  /** Ticks stand further apart than this. */
  rulerMinSpacing: 25,
  /** A selection end that is dragged this close to an edge scrolls the timeline. */
  edgeZone: 75,
  frameSeconds: 0.033333335,
  ear: 20,
  earRadius: 2,
  earGrip: 2,
  earGripHeight: 10,
  selectionBorder: 1.5,
  /** A dragged time has to change this much before a new preview is asked for. */
  previewStepMs: 20,
  trackHeight: 40,
  durationBadge: 30,
  playhead: 1,
  /** Between two samples of the waveform. */
  wavePointMs: 30,
  waveHeight: 22,
  waveBaseline: 4,
  waveMin: 0.5,
  /** Seconds between two ticks, to choose from. */
  tickSteps: [
    0.033334, 0.05, 0.083334, 0.166667, 0.25, 0.5, 1, 1.5, 2.5, 5, 10, 15, 30, 60, 90, 150, 300,
    600, 900,
  ],
} as const

/** How much of a word its card shows. */
export const WORD_FLASHCARD_PRESENTATION = {
  initialSenseCount: 3,
  maxPhrases: 5,
  maxInflectionRows: 8,
  maxRelatedPerGroup: 4,
} as const

/** The ring, digits and sheet of the daily goal. */
export const FEED_RING_PRESENTATION = {
  viewBox: 24,
  stroke: 2.6,
  numberRollHeight: 17,
  doneBlendDelayMs: 260,
  doneBlendMs: 360,
  checkPopDelayMs: 300,
  goalPopMs: 180,
  goalPopScale: 1.24,
  goalHaloMs: 680,
  goalHaloPeakOpacity: 0.65,
  goalHaloExpand: 0.95,
  advancePopMs: 150,
  advancePopScale: 1.16,
  advanceHaloMs: 540,
  advanceHaloPeakOpacity: 0.48,
  advanceHaloExpand: 0.65,
  overGoalPopMs: 140,
  overGoalPopScale: 1.09,
  /** Scale = start + progress × expand. */
  haloStartScale: 0.95,
  /** Scale = base + progress × gain. */
  checkBaseScale: 0.45,
  checkScaleGain: 0.55,
  flashHoldMs: 160,
  flashFadeMs: 420,
  /** How much a rolling digit has faded at the full travel. */
  rollFadeWeight: 0.7,
  masteryToastInMs: 180,
  masteryToastHoldMs: 760,
  masteryToastOutMs: 280,
  masteryToastTravel: 6,
  sheetSlideMs: 240,
  sheetScrimMs: 180,
  sheetTravel: 48,
  sheetCardRadius: 18,
  sheetCtaRadius: 14,
  sheetHeroNumberSize: 30,
  sheetHeroNumberLineHeight: 34,
  sheetHeroNumberTracking: -0.8,
  visibleOpacity: 1,
  hiddenOpacity: 0,
  /** Arcs shorter than this, and halos this close to either end, are not drawn. */
  minArcRatio: 0.002,
} as const
