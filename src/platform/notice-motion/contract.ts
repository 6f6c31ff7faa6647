import type { EntryExitAnimationFunction, Keyframe } from 'react-native-reanimated'

export type NoticeAnimation = EntryExitAnimationFunction | InstanceType<typeof Keyframe>

export type NoticeMotionShape = {
  hiddenOpacity: number
  visibleOpacity: number
  compactScale: number
  visibleScale: number
  opacityMs: number
  springStiffness: number
  springDampingRatio: number
}

export type NoticeExit = {
  animation: NoticeAnimation
  /** Turns the exit into an instant disappearance, in time for a hide that follows at once. */
  hideImmediately(): void
}

/** How a notice comes and goes: it fades, and springs between two sizes. */
export type NoticeMotion = {
  createNoticeMotion(shape: NoticeMotionShape): {
    noticeEnter: NoticeAnimation
    /** For a notice that was already seen: it just stands there again. */
    noticeRestore: NoticeAnimation
    createNoticeExit(immediate: boolean): NoticeExit
  }
}
