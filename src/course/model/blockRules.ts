/*
 * Checks the blocks of one part of a card against its activity and materials, and throws at the
 * first broken rule. `assertBlockRules` walks the blocks and hands utterances and videos to checks
 * of their own. Materials are looked up through `materialOf`, which also notes them in `used`;
 * that set belongs to the caller, so it can gather IDs over several calls.
 */
import { isWritten } from '@/lib/valueChecks'
import { isExercise } from './cardContent'
import { areDistinct, isJapaneseReading, recordsOf, rule } from './cardRule'
import type {
  AudioMaterial,
  CourseActivity,
  CourseBlock,
  CourseMaterial,
  UtteranceBlock,
  VideoBlock,
  VideoMaterial,
} from './CourseCard'

export type BlockContext = {
  activity: CourseActivity
  materials: ReadonlyMap<string, CourseMaterial>
  /** Also holds authors to what they should do better. */
  authoring: boolean
  /** The materials that were met on the way. */
  used: Set<string>
}

/** The rules for blocks, `isPrimary` for those that a learner sees before answering. */
export function assertBlockRules(
  context: BlockContext,
  blocks: readonly CourseBlock[] | undefined,
  { isPrimary }: { isPrimary: boolean },
): void {
  const { activity } = context
  // Only primary blocks are affected: a block checked with `isPrimary` false may show text or
  // images even on a listeningOnly card.
  const isHidden = isPrimary && activity.cuePolicy === 'listeningOnly'
  const place = { isPrimary, isHidden }
  // An item that isn't an object becomes an empty record, so it ends in the default case as a bad
  // content block instead of failing on `kind`.
  const all = recordsOf(blocks)
  rule(all.length > 0, 'empty content')
  for (const block of all) {
    switch (block.kind) {
      case 'text':
        rule(isWritten(block.text), 'text')
        break
      case 'utterance':
        rule(isWritten(block.text), 'text')
        assertUtterance(context, block, place)
        break
      case 'image':
        materialOf(context, block.materialId, 'image')
        rule(!isHidden, 'listeningOnly: image is not an audio stimulus')
        break
      case 'audio': {
        const audio = materialOf(context, block.materialId, 'audio')
        // Having a `uri` is what makes audio a recording. Teaching cards, flashcards and blocks
        // that aren't primary may use one.
        const isRecording = isPrimary && isExercise(activity) && audio.uri !== undefined
        rule(!isRecording, 'exercise: audio stimulus must use TTS, not a recording')
        break
      }
      case 'video':
        assertVideo(context, block, place)
        break
      default:
        rule(false, 'content block')
    }
  }
}

type Place = { isPrimary: boolean; isHidden: boolean }

function assertUtterance(context: BlockContext, block: UtteranceBlock, place: Place): void {
  const { activity, authoring } = context
  const { text, reading, meaning, audioMaterialId } = block
  rule(!place.isHidden, 'listening: visible utterance reveals target text')
  rule(
    !(authoring && place.isPrimary && activity.kind === 'choice' && meaning),
    'choice: prompt translation reveals the answer; put it in feedback',
  )
  if (audioMaterialId === undefined) return
  const audio = materialOf(context, audioMaterialId, 'audio')
  // Only speech made from text is compared with the utterance; a recording passes once it has been
  // found.
  if (audio.uri !== undefined) return
  rule(audio.text === text, 'pronunciation text must match utterance')
  // A reading with Latin letters isn't compared. Speech without a reading of its own is taken to
  // be read as its text.
  rule(
    !isJapaneseReading(reading) || (audio.reading ?? audio.text) === reading,
    'pronunciation reading must match utterance',
  )
}

function assertVideo(context: BlockContext, block: VideoBlock, place: Place): void {
  const { activity } = context
  // Anything but a list counts as empty, which the pool rule below refuses at the latest.
  const ids = Array.isArray(block.materialIds) ? block.materialIds : []
  const pool = ids.map((id) => materialOf(context, id, 'video'))
  const mode = block.captions?.mode
  rule(
    !place.isHidden || pool.every(({ embeddedText }) => embeddedText !== 'present'),
    'listeningOnly: video must not contain known embedded text',
  )
  rule(block.display === 'video', 'video: audio-only Clip playback is forbidden')
  rule(
    !isExercise(activity) || mode === 'hidden',
    'exercise: video captions reveal answers; captions must be hidden',
  )
  rule(ids.length > 0 && areDistinct(ids), 'video pool')
  rule(
    ids.length === 1 || (activity.kind === 'teaching' && hasSpokenCaptions(block)),
    'video pool requires source or sourceTarget teaching',
  )
  // Two IDs may stand for the same stretch of the same clip, which comparing the IDs alone
  // wouldn't show.
  const spans = pool.map(({ clipId, startMs, endMs }) => `${clipId} ${startMs} ${endMs}`)
  rule(areDistinct(spans), 'duplicate pool clip')
  rule(place.isPrimary, 'video: only the primary content can reference video')
  // The first video exists because the pool can't be empty here. A pool of several has source or
  // sourceTarget captions, so authored cues are measured against a single video.
  rule(
    mode !== 'authored' || areInOrder(recordsOf(block.captions?.cues), pool[0]!),
    'captions: outside clip, overlapping or out of order',
  )
}

/** Whether the learner reads what is said while hearing it. */
export function hasSpokenCaptions({ captions }: VideoBlock): boolean {
  return captions?.mode === 'source' || captions?.mode === 'sourceTarget'
}

/**
 * Cues may touch but not overlap. In a clip from 1000 to 3000, cues 1000–2000 and 2000–3000 pass,
 * while 1000–2000 and 1999–3000 fail because 2000 is past 1999. No cues at all pass. A cue without
 * times fails, as comparing with undefined is false.
 */
function areInOrder(
  cues: readonly { startMs: number; endMs: number }[],
  { startMs, endMs }: VideoMaterial,
): boolean {
  let end = startMs
  return cues.every((cue) => {
    const fits = end <= cue.startMs && cue.startMs < cue.endMs && cue.endMs <= endMs
    end = cue.endMs
    return fits
  })
}

type MaterialOf = { audio: AudioMaterial; video: VideoMaterial; image: CourseMaterial }

/**
 * A missing material and one of another kind break the same rule, and neither is added to `used`.
 * The cast relies on that check.
 */
function materialOf<Kind extends keyof MaterialOf>(
  { materials, used }: BlockContext,
  id: string,
  kind: Kind,
): MaterialOf[Kind] {
  const material = materials.get(id)
  rule(material?.kind === kind, `material ${id}: expected ${kind}`)
  used.add(id)
  return material as MaterialOf[Kind]
}
