import type { ClipMaterial } from '@/learning/content/ClipMaterial'
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import type { IdentityState } from '@/learning/progress/identityState'
import type { RecallItem } from '@/learning/recall/recallItem'
import { shortTranscript } from '@/playback/subtitles/sampleTranscripts.fixture'

/** A schedule for each of the tiers that a word is asked at. */
export const SCHEDULES = {
  1: { phase: 'learning', reps: 1, scheduledDays: 0 },
  2: { phase: 'review', reps: 2, scheduledDays: 4 },
  3: { phase: 'review', reps: 3, scheduledDays: 14 },
} as const

type Sample = {
  schedule?: Pick<IdentityState, 'phase' | 'reps' | 'scheduledDays'>
  transcript?: ClipTranscript
  poster?: ClipMaterial['poster']
}

/** The question for 食べた. */
export function sampleItem(sample: Sample = {}): RecallItem {
  const { schedule = SCHEDULES[1], transcript = shortTranscript, poster } = sample
  const surface = '食べた'
  const ids = { identityId: `idn_${surface}`, clipId: 'clp_sample', contentProjectionDigest: '' }
  const tokens = transcript.tokens.map((token) => ({ identityId: '', authorityKey: '', ...token }))
  const material = {
    ...ids,
    poster,
    transcript: { ...transcript, tokens },
    resourceVersions: {},
    originalTextLength: transcript.targetText.length,
    identityIds: [ids.identityId],
    isClipSaved: false,
  }
  const word = { writtenForm: '食べる', reading: 'たべる', targetId: '', authorityKey: '' }
  return {
    task: {
      ...ids,
      id: 'task',
      assessmentKey: '',
      supportLanguage: 'en',
      tokenId: surface,
      surface,
      sentence: transcript.targetText,
      meaning: 'ate',
    },
    card: {
      identity: { ...ids, ...word, ...schedule, scheduledSecs: 0, lapses: 0, revision: 1 },
      clip: { clipId: ids.clipId, material },
    },
  }
}
