/** Sizes and timings of the pages that close a batch of new words or a round of review. */
export const LEARN_BATCH_BOUNDARY_LAYOUT = {
  confettiWidth: 320,
  confettiHeight: 210,
  mascotStageSize: 148,
  mascotStageSizeCompact: 96,
  cardRadius: 18,
  heroMetricSize: 44,
  heroMetricLineHeight: 50,
  heroMetricTracking: -1.2,
  progressBarHeight: 10,
  microCellHeight: 8,
  forecastMaxBarHeight: 38,
  /** Missed words that are listed by name. */
  mistakePreviewLimit: 4,
  visibleOpacity: 1,
  hiddenOpacity: 0,
  ghostLinkMinHeight: 38,

  // The entrance, counted from its start.
  headlineDelayMs: 120,
  card1DelayMs: 240,
  dockDelayMs: 340,
  cellWaveStartMs: 280,
  cellWaveStepMs: 36,
  rowStaggerStepMs: 65,
  countUpDurationMs: 420,
  heroFadeMs: 220,
  cardFadeMs: 240,
  dockFadeMs: 220,
  rowFadeMs: 190,

  // The bounce at the end of the feed.
  overscrollPeakY: -18,
  overscrollRecoilY: 3,
  overscrollPeakMs: 160,
  overscrollRecoilMs: 320,
  overscrollHintHoldMs: 1900,

  settleSpring: { stiffness: 300, damping: 20 },
  bounceSpring: { stiffness: 360, damping: 18 },
} as const
