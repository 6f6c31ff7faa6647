import { useSyncExternalStore } from 'react'
import { SubtitlePanel, type SubtitlePanelProps } from './SubtitlePanel'
import type { SubtitlePlaybackStore } from './useSubtitlePlayback'

export type PlaybackSubtitlePanelProps = Omit<SubtitlePanelProps, 'playingTokenIds'> & {
  playback: SubtitlePlaybackStore
}

/** Lights up the words that sound. It is all that is drawn again while the clip moves on. */
export function PlaybackSubtitlePanel({ playback, ...panel }: PlaybackSubtitlePanelProps) {
  const inClip = useSyncExternalStore(playback.subscribe, playback.getSnapshot)
  const inSpeech = panel.audioHighlight?.mode === 'spotlight' ? panel.audioHighlight.tokenIds : null
  return <SubtitlePanel {...panel} playingTokenIds={inSpeech ?? inClip} />
}
