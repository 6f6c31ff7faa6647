/*
 * Draws the top of a word's detail: the headword with its buttons, then a line with reading,
 * romanization and pitch accent. `entryOf` gives an entry only in the ready state, so while
 * loading, after a failure or for a null entry the `word` of the caller is shown instead. Speaking
 * and closing are always offered, the other actions only if their callbacks are given. The
 * component keeps no state: whether the word is saved, being saved or being spoken comes in
 * through the props.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import { entryOf, type WordDetailState } from './WordDetailState'
import { WordSpeakButton, WordToolbarButton } from './WordToolbarButton'

/** An action that is left out isn't offered. */
export type WordDetailHeaderProps = {
  word: { word: string; reading: string }
  state: WordDetailState
  /**
   * Drawn only next to a reading and only if it differs from it, so a word without a reading shows
   * none.
   */
  romanization?: string
  speaking?: boolean
  loadingSpeech?: boolean
  /**
   * Marks the save button as busy and also disables it, so that it can't be pressed again
   * meanwhile.
   */
  saveBusy?: boolean
  onSpeak: () => void
  onAskAssistant?: () => void
  /**
   * Takes precedence over `onSave`: if both are given, the save button isn't drawn.
   */
  onAddToCollection?: () => void
  onSave?: () => void
  onBack: () => void
}

export function WordDetailHeader(props: WordDetailHeaderProps) {
  const { word, state, romanization, onAskAssistant, onAddToCollection, onSave } = props
  const entry = entryOf(state)
  const headword = entry?.headword ?? word.word
  // Only null or undefined falls back to the caller's reading. An entry with an empty reading
  // keeps it empty, and the reading is then left out together with the romanization.
  const reading = entry?.reading ?? word.reading
  // A missing `saved` counts as not saved, so the button then offers to add the word.
  const saved = state.status === 'ready' && state.saved === true
  return (
    <View testID="word-detail-header" className="px-5 pb-2">
      {/* A long word gets a row of its own, under the buttons. */}
      <View className="flex-row flex-wrap-reverse items-center justify-end gap-x-1">
        <Text
          selectable
          role="heading"
          typography="display"
          weight="bold"
          language="ja"
          className="max-w-full grow"
        >
          {headword}
        </Text>
        <View className="-mr-2.5 flex-row">
          <WordSpeakButton
            word={headword}
            speaking={props.speaking}
            loading={props.loadingSpeech}
            onPress={props.onSpeak}
          />
          {onAskAssistant && (
            <WordToolbarButton
              label={t('问 AI 助手')}
              icon="clip.explain"
              onPress={onAskAssistant}
            />
          )}
          {onAddToCollection && (
            <WordToolbarButton
              label={t('加入词集')}
              icon="vocab.bookmark"
              onPress={onAddToCollection}
            />
          )}
          {!onAddToCollection && onSave && (
            <WordToolbarButton
              label={saved ? t('移出生词本') : t('加入生词本')}
              icon="vocab.bookmark"
              weight={saved ? 'fill' : 'regular'}
              tone={saved ? 'highlighted' : 'plain'}
              busy={props.saveBusy}
              disabled={props.saveBusy}
              onPress={onSave}
            />
          )}
          <WordToolbarButton label={t('关闭')} icon="nav.close" onPress={props.onBack} />
        </View>
      </View>
      <View className="flex-row flex-wrap items-baseline gap-x-3">
        {reading ? (
          <Text typography="body" language="ja" className="text-ink-secondary">
            {reading}
            {romanization && romanization !== reading ? (
              <Text typography="footnote" className="text-ink-secondary">
                {` · ${romanization}`}
              </Text>
            ) : null}
          </Text>
        ) : null}
        {entry?.pitchAccent ? (
          <Text typography="footnote" className="text-ink-secondary">
            {t('音调 {{accent}}', { accent: entry.pitchAccent })}
          </Text>
        ) : null}
      </View>
    </View>
  )
}
