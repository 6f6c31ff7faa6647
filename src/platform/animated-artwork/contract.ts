import type { ComponentType } from 'react'

/** A vector animation that has been loaded. Only the platform looks inside. */
export type AnimationFile = object

export type AnimationViewProps = {
  file: AnimationFile
  /** Decides by itself what moves when, once it is started. */
  stateMachine: string
  /** More frames a second only cost battery. */
  frameRate: number
  /** The animation stands still, whole and centred, until it is started. */
  onReady: (start: () => Promise<void>) => void
  onError: () => void
}

export type AnimatedArtwork = {
  /** Fails for a file that is missing or broken. */
  load(source: number): Promise<AnimationFile>
  /** Fills the box it is in. */
  AnimationView: ComponentType<AnimationViewProps>
}
