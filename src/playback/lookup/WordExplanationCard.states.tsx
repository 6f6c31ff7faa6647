/*
 * Provides sample states of the word card for the component gallery: ready, with every action,
 * loading and failed. The selections come from running the sample transcript through the subtitle
 * chunking, and `card` adds a ready state and empty callbacks that a sample can override.
 */
import { View } from 'react-native'
import { richEntry } from '@/dictionary/detail/sampleEntry.fixture'
import { t } from '@/i18n/translator'
import { japaneseSubtitleChunks } from '@/playback/subtitles/japaneseSubtitleChunks'
import { shortTranscript } from '@/playback/subtitles/sampleTranscripts.fixture'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import type { OpenLookupState } from './SubtitleLookupState'
import { WordExplanationCard, type WordExplanationCardProps } from './WordExplanationCard'

const nothing = () => {}
const tokens = japaneseSubtitleChunks(shortTranscript)!.flatMap(({ words }) =>
  words.flatMap((word) => word.tokens),
)
/**
 * Takes the first token with this literal. A word that the sample transcript lacks throws as the
 * module loads.
 */
const selectionOf = (literal: string) =>
  tokens.find((token) => token.literal === literal)!.selection

const ate = selectionOf('食べ')
const result = {
  query: ate.literal,
  targetLanguage: 'ja',
  supportLanguage: 'en',
  entries: [richEntry],
  canSaveVocabulary: true,
}
/**
 * Each learning word gets the same result, but `entriesOf` keeps only entries whose identity
 * matches the word's.
 */
const items = ate.learningWords.map((word) => ({ word, result }))
/**
 * No items, as for a lookup that has brought nothing.
 */
const unexplained = { selection: selectionOf('寿司'), items: [] }

/**
 * Overrides are spread last, so a sample names only what differs from the ready card.
 */
const card = (state: Partial<OpenLookupState>, more?: Partial<WordExplanationCardProps>) => (
  <View className="rounded-sheet border border-rule bg-sheet">
    <WordExplanationCard
      state={{ status: 'ready', selection: ate, items, error: null, ...state }}
      onSpeak={nothing}
      onCopy={nothing}
      onRetry={nothing}
      onClose={nothing}
      onOpenDictionary={nothing}
      {...more}
    />
  </View>
)

export const wordExplanationCardStates: ComponentStates = {
  name: 'WordExplanationCard',
  states: {
    'an inflected word': () => card({}),
    'with every action, speaking': () =>
      card(
        {},
        {
          coreMeaning: 'to eat',
          speaking: true,
          saved: true,
          onToggleSave: nothing,
          onAskAssistant: nothing,
          onPlayFromWord: nothing,
        },
      ),
    loading: () => card({ ...unexplained, status: 'loading' }, { loadingSpeech: true }),
    failed: () => card({ ...unexplained, status: 'failed', error: t('无法读取释义，请重试。') }),
  },
}
