import { audio } from '../../audio'
import { files } from '../../files'
import type { FilePath } from '../../files/contract'
import type { CourseFeedbackCue } from '../contract'
import { CUES } from '../cues'
import { cueFile } from './cueFile'

const written = new Map<CourseFeedbackCue, Promise<string>>()
const stops = new Map<string, () => void>()

/** Ends what the owner played before. */
export function playCue(owner: string, cue: CourseFeedbackCue): void {
  stopCue(owner)
  const over = new AbortController()
  stops.set(owner, () => over.abort())
  const start = (uri: string) => {
    if (over.signal.aborted) return
    const end = () => over.abort()
    const stop = audio.play(uri, { onEnded: end, onError: end })
    over.signal.addEventListener('abort', stop)
  }
  addressOf(cue).then(start, () => {}) // there may be no room for the file
}

export function stopCue(owner: string): void {
  stops.get(owner)?.()
  stops.delete(owner)
}

/** The system's players only play files. */
function addressOf(cue: CourseFeedbackCue): Promise<string> {
  const path: FilePath = `cache/cues/${cue}.wav`
  const known = written.get(cue)
  if (known && files.info(path)) return known
  const writing = files.writeBytes(path, cueFile(CUES[cue])).then(() => files.uri(path))
  written.set(cue, writing)
  return writing
}
