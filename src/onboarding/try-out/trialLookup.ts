import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import { copyLanguage, pickCopy } from '@/onboarding/answers/copy'
import type { OpenLookupState } from '@/playback/lookup/SubtitleLookupState'
import { japaneseSubtitleChunks } from '@/playback/subtitles/japaneseSubtitleChunks'
import { wordSelection } from '@/playback/subtitles/subtitleSelection'
import type { LiveTrialClip } from './liveTrialBundle'

/** The card of a clip's word, from the clip's own notes: no dictionary is asked. */
export function trialLookup(clip: LiveTrialClip, locale: string): OpenLookupState {
  const { transcript, targetWord: baseForm, targetReading: reading } = clip
  const word = targetToken(transcript)
  return {
    status: 'ready',
    selection: {
      ...wordSelection(word, transcript.targetText),
      reading,
      pos: clip.posLabel || pickCopy(locale, 'everyday · living speech', '日常高频 · 地道原声'),
      explanation: {
        text: clip.contextualNote,
        source: 'context',
        supportLanguage: copyLanguage(locale),
        baseForm,
        reading,
      },
    },
    items: [{ word, result: null }],
    error: null,
  }
}

/** What the subtitle calls the target. In an analysed line that isn't the id of its token. */
export function targetWordKey(transcript: ClipTranscript): string {
  const { tokenId } = targetToken(transcript)
  const word = japaneseSubtitleChunks(transcript)
    ?.flatMap(({ words }) => words)
    .find(({ tokens }) => tokens[0]?.selection.learningWords.some((one) => one.tokenId === tokenId))
  return word?.key ?? tokenId
}

const targetToken = ({ tokens }: ClipTranscript) =>
  tokens.find(({ isTarget }) => isTarget) ?? tokens[0]!
