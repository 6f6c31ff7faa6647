import type { ComponentType } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import type { NativePlaybackError } from '@/lib/nativePlaybackError'
import type { MediaHeaders } from '../clip-preparation/contract'

/** Times are those of the media, in milliseconds. */
export type ClipSurfaceConfiguration = {
  uri: string
  headers?: MediaHeaders
  startMs: number
  /** The band in which a landscape picture stands, in shares of the height. A portrait one fills the surface. */
  foregroundTop: number
  foregroundHeight: number
  /** The share of the picture that is cut off its lower edge before it is fitted. */
  sourceBottomCrop: number
  /** Lets the clips of a feed share one audio output, where opening one takes time. */
  sharedFeedAudio?: true
} & ({ endMs: number } | { loop: false })

export type ClipSurfaceEvents = {
  onGeometry?: (size: { width: number; height: number }) => void
  /** "loading", "buffering" and "ready" can be relied on; a player may know more states. */
  onStatus?: (status: { state: string; durationMs?: number }) => void
  onPosition?: (position: { positionMs: number }) => void
  onFirstFrame?: () => void
  /** The window has been played to its end. It begins again, unless `loop` is false. */
  onLoop?: () => void
  onFailure?: (failure: NativePlaybackError) => void
  /**
   * Somebody else has paused the clip, or lets it go on: the system, for a call or another sound, or a
   * headset's button.
   */
  onOutsidePause?: (event: { paused: boolean }) => void
}

export type ClipSurfaceProps = ClipSurfaceEvents & {
  configuration: ClipSurfaceConfiguration
  /** Nothing covers the picture any more. */
  contentRevealed: boolean
  /** Only an active surface plays. The others wait on their first frame. */
  active: boolean
  paused: boolean
  playbackRate: number
  style?: StyleProp<ViewStyle>
  testID?: string
}

/** Plays one window of a video over and over. It takes no touches, and screen readers pass over it. */
export type ClipSurface = ComponentType<ClipSurfaceProps>
