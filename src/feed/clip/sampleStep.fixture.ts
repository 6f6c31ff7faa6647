/*
 * Builds a learning step for tests, with a short transcript and a window of three seconds. Fields
 * passed in replace those of the clip, even with undefined; the rest is fixed.
 */
import type { LearningStep } from '@/learning/session/LearningStep'
import { shortTranscript } from '@/playback/subtitles/sampleTranscripts.fixture'

export const sampleStep = (clip: Partial<LearningStep['clip']> = {}): LearningStep => ({
  stepId: 'step',
  target: { targetId: `tgt_${'1'.repeat(32)}`, writtenForm: '食べる', reading: 'たべる' },
  isClipSaved: false,
  question: { type: 'no_question' },
  clip: {
    clipId: `clp_${'2'.repeat(32)}`,
    transcript: shortTranscript,
    playbackUri: 'https://media.test/clip',
    playbackStartMs: 0,
    playbackEndMs: 3000,
    ...clip,
  },
})
