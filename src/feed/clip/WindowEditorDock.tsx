/*
 * Docks the editor of a clip's playback window at the foot of the page and translates between the
 * clip's time and that of the played media. Clip bounds and the spoken span lose offsetMs on their
 * way in, and a window to be saved gains it on its way out. A refused save takes the inward path
 * again. The playhead and the previews are already in media time and pass unshifted.
 */
import { View } from 'react-native'
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import type { LearningStep } from '@/learning/session/LearningStep'
import { PlaybackWindowConflictError } from '@/lib/actions/playbackWindow'
import { PlaybackWindowEditor } from '@/playback/editor/PlaybackWindowEditor'
import type { LearningFlowScreenProps } from './LearningFlowScreenProps'
import type { ClipStep } from './useClipStep'

type WindowEditorDockProps = Required<
  Pick<LearningFlowScreenProps, 'onPreviewWindow' | 'onWindowSaved'>
> & {
  clip: LearningStep['clip']
  view: ClipStep
  durationMs: number
  onHeight: (height: number) => void
}

/**
 * The editor works in the time of the played media, as its waveform and its previews do. That may be
 * an excerpt, so the clip's own times are shifted on their way in, and back when they are saved.
 */
export function WindowEditorDock(props: WindowEditorDockProps) {
  const { clip, view, durationMs, onPreviewWindow, onWindowSaved, onHeight } = props
  // With a clip that starts at 62000 and lies at 2000 in its excerpt, the offset is 60000: the
  // editor gets 2000, and saving 2500 sends 62500.
  const { offsetMs } = view
  // The previous window is shifted too, so all four times reach the owner in one time base. A
  // failure stays a rejection.
  const save: typeof onWindowSaved = (startMs, endMs, previousStartMs, previousEndMs) =>
    onWindowSaved(
      startMs + offsetMs,
      endMs + offsetMs,
      previousStartMs + offsetMs,
      previousEndMs + offsetMs,
    ).catch((error: unknown) => Promise.reject(inMediaTime(error, offsetMs)))
  return (
    <View
      testID="playback-window-dock"
      className="absolute right-0 bottom-0 left-0 bg-canvas pb-4"
      onLayout={({ nativeEvent }) => onHeight(nativeEvent.layout.height)}
    >
      <PlaybackWindowEditor
        feedbackEnabled={view.isSettled}
        sourceUri={view.source ?? ''}
        startMs={(clip.playbackStartMs ?? 0) - offsetMs}
        endMs={(clip.playbackEndMs ?? 0) - offsetMs}
        durationMs={durationMs}
        playheadMs={view.playheadMs}
        subtitle={spokenSpan(view.subtitles.transcript, offsetMs)}
        onPause={view.requestPause}
        onPreview={onPreviewWindow}
        onCommit={save}
        onClose={() => view.overlays.setEditing(false)}
      />
    </View>
  )
}

/** A conflict brings the window that the server holds. */
function inMediaTime(error: unknown, offsetMs: number): unknown {
  // Other errors, and a conflict without a window, hold no times to shift.
  if (!(error instanceof PlaybackWindowConflictError) || !error.current) return error
  const { startMs, endMs } = error.current
  const shifted = { startMs: startMs - offsetMs, endMs: endMs - offsetMs }
  return new PlaybackWindowConflictError({ ...error.current, ...shifted })
}

function spokenSpan(transcript: ClipTranscript | undefined, offsetMs: number) {
  // Tokens without a timing drop out here.
  const timings = transcript?.tokens.flatMap(({ timing }) => timing ?? []) ?? []
  // Without this check Math.min and Math.max of no values would give Infinity and -Infinity as the
  // span.
  if (!transcript || timings.length === 0) return undefined
  return {
    text: transcript.targetText,
    startMs: Math.min(...timings.map(({ startMs }) => startMs)) - offsetMs,
    endMs: Math.max(...timings.map(({ endMs }) => endMs)) - offsetMs,
  }
}
