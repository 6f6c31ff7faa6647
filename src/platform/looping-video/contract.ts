import type { ComponentType } from 'react'

export type LoopingVideoProps = {
  /** A packaged video. Another one needs a new `key`. */
  source: number
  muted: boolean
  /** From 0 to 1. */
  volume: number
  /** Each new value starts the video again. */
  replayNonce: number
}

/** Covers its parent and plays for as long as it is mounted. One that can't play draws nothing. */
export type PlatformLoopingVideo = ComponentType<LoopingVideoProps>
