import { SHADOW_FADE } from './shadowFade'

const SIDE_ACTION_ICON = 28
const interaction = {
  minimumTouch: 44,
  enabledOpacity: 1,
  pressedOpacity: 0.5,
  disabledOpacity: 0.4,
} as const

export const generalTokens = {
  /** Press feedback and the smallest touch target of everything that can be pressed. */
  interaction,
  radius: {
    thumb: 10,
    group: 16,
    sheet: 22,
  },
  /** For texts that set a face directly. Everything else uses the weight classes. */
  typography: {
    regular: 'Inter_400Regular',
    medium: 'Inter_500Medium',
    semibold: 'Inter_600SemiBold',
    bold: 'Inter_700Bold',
    japaneseBold: 'CourseJapaneseBold',
    japaneseSubtitle: 'sans-serif',
  },
  /** "auto" follows the scheme; over playing video the bar is always light. */
  statusBar: {
    canvas: 'auto',
    media: 'light',
  },
  /** Intensities of the blur view. */
  material: {
    learningPanelBlur: 34,
    protectedContentBlur: 48,
  },
  iconScale: {
    micro: 16,
    ui: 20,
    nav: 24,
    overlay: 32,
  },
  /** Sizes by place. The mastery and save canvases leave room for their artwork to burst out of the icon. */
  iconSize: {
    micro: 16,
    ui: 20,
    nav: 24,
    overlay: 32,
    close: 24,
    closeCompact: 24,
    modalClose: 24,
    sideAction: SIDE_ACTION_ICON,
    targetInfo: 16,
    targetInfoLarge: 18,
    whisperIcon: 12,
    expandTrigger: 15,
    masteryCanvas: (SIDE_ACTION_ICON * 7) / 3,
    clipSaveCanvas: (SIDE_ACTION_ICON * 20) / 9,
    playbackOverlay: 48,
  },
  navigation: {
    iconSize: 24,
  },
  settingsCell: {
    iconSize: 20,
    accessoryIconSize: 16,
  },
  search: {
    iconSize: 20,
  },
  button: {
    iconSize: 20,
  },
  wordDetail: {
    headerIconSize: 24,
    disclosureIconSize: 16,
  },
  sheetHandle: {
    container: { paddingTop: 4 },
  },
  /** The sign that something takes longer than expected. */
  awaiting: {
    awaitingIndicatorDelayMs: 300,
    loadingLineHeight: 0.5,
    loadingLineCycleMs: 600,
    loadingLineFadeMs: 300,
    loadingLineTrackOpacity: 0.2,
    loadingLineOpacity: 0.9,
    loadingLinePeakScale: 0.8,
  },
  motion: {
    offerEnterOffset: 12,
    offerSelectionMs: 140,
    dailyGoalFlameEnterMs: 400,
    dailyGoalFlameFadeMs: 300,
    dailyGoalFlameExitMs: 250,
    dailyGoalFlameExitDelayMs: 400,
    dailyGoalColorMs: 500,
    sideActionPressScale: 0.9,
    sideActionPopScale: 1.18,
    sideActionPopMs: 140,
    masteryDrawMs: 600,
    masteryCueMs: 260,
    masteryHoldMs: 560,
    shortMs: 220,
    breathMs: 1400,
    breathMinOpacity: 0.5,
  },
  /** A count that changes. */
  numberTransition: {
    hiddenOpacity: 0,
    enterMs: 350,
    enterDelayMs: 150,
    exitMs: 500,
    enterEasing: [0.3, 0, 0.44, 1],
    exitEasing: [0.49, 0, 0.68, 1],
  },
  /** Page dots. Their opacity goes by the place in the visible window. */
  scalingDots: {
    activeOpacity: 1,
    fullOpacity: 0.92,
    midOpacity: 0.72,
    edgeOpacity: 0.48,
    hiddenOpacity: 0,
    pillRadius: 999,
    transitionMs: 220,
    trackTransitionMs: 240,
  },
  confirmationDialog: {
    maxHeight: 480,
    maxHeightRatio: 0.8,
    initialScale: 0.5,
    fullScale: 1,
    hiddenOpacity: 0,
    visibleOpacity: 1,
    enterMs: 300,
    exitMs: 150,
    curve: [0.33, 0.86, 0.2, 1],
  },
  /** Two balls that circle each other. Ratios are of the size. */
  dualBall: {
    size: 36,
    cycleMs: 800,
    baseScale: 1,
    radiusRatio: 0.16,
    startRatio: 0.32,
    travelRatio: 0.36,
    frontGrowth: 0.25,
    backShrink: 0.375,
  },
  storageUsage: {
    transitionMs: 250,
  },
  /** How long a finished update is seen before the application restarts. */
  startupUpdate: {
    completionMs: 620,
  },
  auth: {
    codeRadius: 0,
    providerRadius: 16,
    actionRadius: 16,
    sheetRadius: 22,
    disabledOpacity: interaction.disabledOpacity,
    pressedOpacity: interaction.pressedOpacity,
    hiddenOpacity: 0,
  },
  coursePresentation: {
    bodyFamily: 'Inter_500Medium',
    labelFamily: 'Inter_700Bold',
    headingFamily: 'Inter_700Bold',
    japaneseFamily: 'CourseJapaneseBold',
  },
  courseUnit: {
    symbolSize: 20,
  },
  /** Icons by place, and how far a pressed notice button sinks. */
  notice: {
    fieldIcon: 16,
    statusIcon: 20,
    dialogIcon: 24,
    buttonLip: 4,
  },
  backupNotice: {
    durationMs: 3000,
  },
  /** The status toast: how long each kind stays, its frame, its fitted text, shadow and spring. */
  networkNotice: {
    bufferingDurationMs: 3000,
    failureDurationMs: 2000,
    restoredDurationMs: 3000,
    placement: 'top',
    portraitTop: 8,
    landscapeTop: 26,
    paddingHorizontal: 16,
    paddingVertical: 12,
    corner: 14,
    screenInset: 16,
    minimum: 120,
    wideTextMinimum: 140,
    wideScreenThreshold: 650,
    maximum: 560,
    widthCompaction: 0.6,
    fontFamily: 'Inter_600SemiBold',
    fontSize: 14,
    lineHeightRatio: 1.3,
    shadow: { ...SHADOW_FADE, extent: 50, offsetY: 12, alphaByte: { light: 26, dark: 38 } },
    hiddenOpacity: 0,
    visibleOpacity: 1,
    compactScale: 0.8,
    visibleScale: 1,
    opacityMs: 150,
    springStiffness: 640,
    springDampingRatio: 0.83,
  },
} as const
