/** Timings, scales and sizes that every picture of the memory ladder shares. */
export const MEMORY_LADDER_MOTION = {
  // A charge shows a word climbing the ladder. Delays count from its start.
  chargeKickDelayMs: 90,
  chargeSweepMs: 320,
  chargeEasing: [0.16, 1, 0.3, 1],
  popDelayMs: 240,
  settleDelayMs: 460,

  popStartScale: 0.88,
  popPeakScale: 1.18,
  /** For a word that reaches the top. */
  crownPeakScale: 1.26,
  restScale: 1,
  popSpringIn: { stiffness: 440, damping: 12 },
  popSpringSettle: { stiffness: 300, damping: 18 },

  // The disc that flashes behind the ring.
  burstDurationMs: 540,
  burstStartScale: 0.78,
  burstEndScale: 1.56,
  burstPeakOpacity: 0.44,
  burstEndOpacity: 0,

  sparkDistance: 44,
  sparkSize: 6,
  sparkStartScale: 1,
  sparkEndScaleShrink: 0.35,
  /** Clockwise, from straight up. */
  sparkAnglesRad: [-2, -1, 0, 1, 2, 3, 4, -3].map((eighths) => (eighths * Math.PI) / 4),
  visibleOpacity: 1,

  // The ring's box, the width of its arcs and the fox inside, by where it is shown.
  heroRingSize: 72,
  heroRingStroke: 6,
  heroFoxSize: 46,
  compactRingSize: 52,
  compactRingStroke: 5,
  compactFoxSize: 34,
  compactSparkDistance: 34,
  headerRingSize: 30,
  headerRingStroke: 3,
  headerFoxSize: 19,
  completionRingSize: 40,
  completionRingStroke: 3.5,
  completionFoxSize: 26,
  topLeftRingSize: 30,
  topLeftRingStroke: 3,
  topLeftFoxSize: 19,
  topLeftSparkDistance: 20,
  topLeftSparkSize: 4,
  /** Between two arcs, in rings of every size. */
  heroArcGapDeg: 14,

  signalBarWidth: 3.5,
  signalBarGap: 2.5,
  signalBarHeights: [5, 8, 11, 14],
  signalBarRadius: 2,
  signalHeaderMaxWidth: 102,
  trackSegmentWidth: 12,
  trackSegmentHeight: 3.5,
  trackSegmentGap: 3,
  trackSegmentRadius: 2,
  inlineTrackSegmentWidth: 10,
  inlineTrackSegmentHeight: 3,
  inlineTrackSegmentGap: 2.5,

  // The answer panel of a recall page.
  revealedTopPad: 10,
  revealedBottomPad: 12,
  revealedGap: 6,
  undoMinWidth: 84,

  // The page at the end of a round.
  heroMetricSize: 46,
  heroMetricLineHeight: 52,
  heroMetricTracking: -1.2,
  completionSheetRadius: 18,
} as const
