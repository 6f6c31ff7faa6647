/*
 * Describes each feedback cue of the onboarding as plain data, looked up by its id when a touch is
 * answered. SOUNDING, SILENT and TICK hold what several cues share. A cue spreads one of them
 * first and then gives its own fields, so the order matters: the later value wins. The table is
 * checked against the cue type but keeps its literal keys, and the type of the ids is derived from
 * those.
 */
import type { HapticKind } from '@/ui/haptics'
import type { CueSoundFile } from './cueSounds'

/** Within a group only one sound plays at a time. */
export type InterruptGroup = 'ui' | 'foley' | 'peak'

/** File, gain, rate, group and haptic kind decide what is played. The rest describes it to observers. */
export type OnboardingFeedbackCue = {
  /** Light selection, main action, peak moment, or no sound. */
  tier: 'T1' | 'T2' | 'T3' | 'T4'
  /**
   * Reported to observers when the caller names no scene.
   */
  defaultScene: string
  file: CueSoundFile | null
  /**
   * The length of the file at its normal rate. A playbackRate other than 1 is not counted in, so
   * tick_soft has the same 135 ms as tick.
   */
  durationMs: number
  /**
   * The peak in decibels below full scale, after the gain. Whoever changes the gain must change
   * this too, or the feedback test fails. Null without a sound.
   */
  peakDb: number | null
  gain: number
  playbackRate: number
  /**
   * Null takes no part in interrupting, so such a cue neither stops another sound nor is stopped
   * by one.
   */
  interruptGroup: InterruptGroup | null
  /**
   * Null means no vibration. The three haptic fields below are only text for observers and do not
   * change what is felt.
   */
  hapticKind: HapticKind | null
  hapticIos: string
  hapticAndroid: string
  ahapFile: string | null
}

/**
 * Taken from the table, so a new entry there is a valid id at once, and a misspelt one does not
 * compile.
 */
export type OnboardingCueId = keyof typeof ONBOARDING_CUES

const SOUNDING = { gain: 1, playbackRate: 1, ahapFile: null } as const

/**
 * Silent for the ear only: the haptic kind stays 'selection' unless a cue replaces it, as
 * silent_skip does with null. defaultScene and hapticAndroid are missing here, so each silent cue
 * has to give its own.
 */
const SILENT = {
  tier: 'T4',
  file: null,
  durationMs: 0,
  peakDb: null,
  gain: 0,
  playbackRate: 1,
  interruptGroup: null,
  hapticKind: 'selection',
  hapticIos: 'UISelectionFeedbackGenerator',
  ahapFile: null,
} as const

/**
 * Kept apart from the table because tick_soft builds on it. That cue plays the same file at a gain
 * of 0.65, which is about 3.7 dB less, and so its peak falls from -14.2 to -17.9.
 */
const TICK = {
  ...SOUNDING,
  tier: 'T1',
  defaultScene: '点选选项、切换开关',
  file: 'onboarding_select.wav',
  durationMs: 135,
  peakDb: -14.2,
  interruptGroup: 'ui',
  hapticKind: 'selection',
  hapticIos: 'UISelectionFeedbackGenerator',
  hapticAndroid: 'PRIMITIVE_LOW_TICK (0.4) / SEGMENT_TICK',
} as const

export const ONBOARDING_CUES = {
  tick: TICK,
  tick_soft: {
    ...TICK,
    defaultScene: '取消多选中的一项',
    peakDb: -17.9,
    gain: 0.65,
    playbackRate: 0.975,
    hapticAndroid: 'PRIMITIVE_LOW_TICK (0.3)',
  },
  commit: {
    ...SOUNDING,
    tier: 'T2',
    defaultScene: '按下主按钮',
    file: 'onboarding_commit.wav',
    durationMs: 78,
    peakDb: -13,
    interruptGroup: 'ui',
    hapticKind: 'action',
    hapticIos: 'UIImpactFeedbackGenerator(.light)',
    hapticAndroid: 'PRIMITIVE_CLICK (0.6) / CONTEXT_CLICK',
  },
  card_flick: {
    ...SOUNDING,
    tier: 'T2',
    defaultScene: '翻动或滑走一张卡片',
    file: 'onboarding_card_flick.wav',
    durationMs: 106,
    peakDb: -13.5,
    interruptGroup: 'foley',
    hapticKind: 'press',
    hapticIos: 'UIImpactFeedbackGenerator(.soft, 0.55)',
    hapticAndroid: 'PRIMITIVE_TICK (0.55) / KEYBOARD_TAP',
  },
  card_fan: {
    ...SOUNDING,
    tier: 'T2',
    defaultScene: '计划页的卡片展开',
    file: 'onboarding_card_fan.wav',
    durationMs: 253,
    peakDb: -14.2,
    interruptGroup: 'foley',
    hapticKind: 'press',
    hapticIos: 'Core Haptics · onboarding_card_fan.ahap',
    hapticAndroid: 'Composition(LOW_TICK × 3 + TICK)',
    ahapFile: 'onboarding_card_fan.ahap',
  },
  card_gather: {
    ...SOUNDING,
    tier: 'T2',
    defaultScene: '五张卡片叠齐落桌',
    file: 'onboarding_card_gather.wav',
    durationMs: 168,
    peakDb: -13,
    interruptGroup: 'foley',
    hapticKind: 'boundary',
    hapticIos: 'Core Haptics · onboarding_deck_seal.ahap (0–72ms)',
    hapticAndroid: 'Composition(CLICK 0.55 + 72ms + CLICK 0.68)',
    ahapFile: 'onboarding_deck_seal.ahap',
  },
  aha_unlock: {
    ...SOUNDING,
    tier: 'T3',
    defaultScene: '试玩时点中目标词',
    file: 'onboarding_aha_unlock.wav',
    durationMs: 460,
    peakDb: -9.8,
    interruptGroup: 'peak',
    hapticKind: 'success',
    hapticIos: 'Core Haptics · onboarding_aha_unlock.ahap',
    hapticAndroid: 'CONFIRM / Composition(LOW_TICK + CLICK)',
    ahapFile: 'onboarding_aha_unlock.ahap',
  },
  deck_confirm: {
    ...SOUNDING,
    tier: 'T3',
    defaultScene: '领取专属牌组',
    file: 'onboarding_deck_confirm.wav',
    durationMs: 615,
    peakDb: -10.8,
    interruptGroup: 'peak',
    hapticKind: 'success',
    hapticIos: 'Core Haptics · onboarding_deck_seal.ahap (185ms seal)',
    hapticAndroid: 'CONFIRM',
    ahapFile: 'onboarding_deck_seal.ahap',
  },
  card_snap: {
    ...SILENT,
    defaultScene: '卡片回弹归位',
    hapticAndroid: 'PRIMITIVE_LOW_TICK (0.35)',
  },
  // Silent, so that the clip's Japanese stays clear.
  swipe_boundary: { ...SILENT, defaultScene: '试玩时换词或换原声', hapticAndroid: 'SEGMENT_TICK' },
  nav_back: {
    ...SILENT,
    defaultScene: '返回或关闭',
    hapticIos: 'UISelectionFeedbackGenerator (light)',
    hapticAndroid: 'SEGMENT_TICK',
  },
  silent_skip: {
    ...SILENT,
    defaultScene: '跳过或暂不开启',
    hapticKind: null,
    hapticIos: 'None（静默克制）',
    hapticAndroid: 'None（静默克制）',
  },
} as const satisfies Record<string, OnboardingFeedbackCue>
