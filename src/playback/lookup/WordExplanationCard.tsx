/*
 * Draws the card of a tapped word: the word with its toolbar, the meaning, the rows to its
 * entries, and below them a retry button or an error where needed. `wordExplanation` derives the
 * texts and entries from the lookup state, and presses go back to the owner through callbacks, so
 * the card keeps no lookup or speech state of its own. Once there is an explanation to read, a
 * viewed event is reported for the observed clip.
 */
import { useEffect, useRef, type ReactNode } from 'react'
import { Pressable, ScrollView, View } from 'react-native'
import { WordSpeakButton, WordToolbarButton } from '@/dictionary/detail/WordToolbarButton'
import { t, useTranslation } from '@/i18n/translator'
import { clipProductContext } from '@/learning/session/feedObservation'
import { captureProduct } from '@/lib/reporting/productEvents'
import { AppButton } from '@/ui/AppButton'
import { FieldError } from '@/ui/notices/notices'
import { Skeleton } from '@/ui/Skeleton'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { OpenLookupState } from './SubtitleLookupState'
import { WordEntryRows, type WordEntryActions } from './WordEntryRows'
import { wordExplanation } from './wordExplanation'

const { explanationMaxHeight, explanationBottomPadding } = nativeVisualTokens.subtitleLookup
/**
 * The most characters, as `length` counts them, that still get the large type: 食べ has two and is
 * shown large, while a word of five gets the heading size.
 */
const LONGEST_DISPLAY_WORD = 4

/** An action that is left out isn't offered. */
export type WordExplanationCardProps = WordEntryActions & {
  state: OpenLookupState
  /** The clip that the learner is watching, for the analytics. */
  observedClip?: string
  pitchAccent?: string
  /** A short meaning above the explanation. */
  coreMeaning?: string
  speaking?: boolean
  loadingSpeech?: boolean
  speechError?: string | null
  saved?: boolean
  /**
   * Marks the bookmark as busy and blocks its press, so a second toggle can't start from here
   * meanwhile.
   */
  saveBusy?: boolean
  footer?: ReactNode
  onSpeak: () => void
  onToggleSave?: () => void
  onAskAssistant?: () => void
  onCopy: (text: string) => void
  onRetry: () => void
  onClose?: () => void
}

/** Explains one tapped word in its sentence. */
export function WordExplanationCard(props: WordExplanationCardProps) {
  const { state, onCopy } = props
  useTranslation()
  const { selection } = state
  const { literal } = selection
  const { entries, metaLine, baseForm, text } = wordExplanation(state, props.pitchAccent)
  // Without a text the key is left out, so a card that is still loading doesn't count as viewed.
  // The event follows when the text arrives.
  useViewedEvent(text ? selection.key : undefined, props.observedClip)
  // Trimmed, so a meaning made of spaces counts as none.
  const core = props.coreMeaning?.trim() ?? ''
  // A speech error hides the lookup's own, and an empty one lets it through. The message can
  // appear in any status, whereas the retry button needs a failed lookup.
  const error = props.speechError || state.error

  // The explanation is left out when it equals the core meaning: 'to eat' for both is shown once.
  return (
    <View testID="word-explanation-card" className="px-4 pt-2.5">
      <View className="flex-row items-start justify-between gap-1">
        <Pressable {...copyButton(literal, () => onCopy(literal))} className="shrink self-center">
          <Text
            selectable
            role="heading"
            typography={literal.length <= LONGEST_DISPLAY_WORD ? 'display' : 'heading'}
            weight="bold"
            language="ja"
          >
            {literal}
          </Text>
        </Pressable>
        <Toolbar {...props} />
      </View>
      {metaLine ? (
        <Text selectable typography="caption" className="text-ink-secondary web:break-keep">
          {metaLine}
          {baseForm && (
            <>
              {' '}
              <Text typography="caption" language="ja" className="text-ink-secondary">
                {baseForm}
              </Text>
            </>
          )}
        </Text>
      ) : null}
      <View className="mt-2.5 border-t border-rule py-3">
        <Meaning
          core={core}
          detail={text === core ? '' : text}
          loading={state.status === 'loading'}
          onCopy={onCopy}
        />
      </View>
      <WordEntryRows {...props} selection={selection} entries={entries} />
      {props.footer}
      {state.status === 'failed' && (
        <AppButton
          size="sm"
          variant="secondary"
          className="mb-3 self-start"
          onPress={() => props.onRetry()}
        >
          {t('重试')}
        </AppButton>
      )}
      {error ? <FieldError className="pb-3">{error}</FieldError> : null}
    </View>
  )
}

/**
 * The bookmark's label, weight and tone all follow `saved`, so the owner has to update that flag
 * for a toggle to show.
 */
function Toolbar({ onAskAssistant, onToggleSave, onClose, ...props }: WordExplanationCardProps) {
  return (
    <View className="-mr-2.5 flex-row">
      <WordSpeakButton
        word={props.state.selection.literal}
        speaking={props.speaking}
        loading={props.loadingSpeech}
        onPress={props.onSpeak}
      />
      {onAskAssistant && (
        <WordToolbarButton label={t('问 AI 助手')} icon="clip.explain" onPress={onAskAssistant} />
      )}
      {onToggleSave && (
        <WordToolbarButton
          label={props.saved ? t('移出生词本') : t('加入复习')}
          icon="vocab.bookmark"
          weight={props.saved ? 'fill' : 'regular'}
          tone={props.saved ? 'saved' : 'plain'}
          busy={props.saveBusy}
          disabled={props.saveBusy}
          onPress={onToggleSave}
        />
      )}
      {onClose && <WordToolbarButton label={t('关闭')} icon="nav.close" onPress={onClose} />}
    </View>
  )
}

/**
 * An empty string stands for a missing `core` or `detail`.
 */
type MeaningProps = { core: string; detail: string; loading: boolean; onCopy(text: string): void }

/**
 * Tries content first, then the placeholder, then a note. A meaning that is already known
 * therefore stays readable while the lookup is still loading.
 */
function Meaning({ core, detail, loading, onCopy }: MeaningProps) {
  if (core || detail) {
    // Copies both parts, as in 'to eat — took a meal'. Empty parts are filtered out first, so a
    // single part is copied without a dash.
    const copy = () => onCopy([core, detail].filter(Boolean).join(' — '))
    return (
      <ScrollView
        showsVerticalScrollIndicator={false}
        style={{ maxHeight: explanationMaxHeight }}
        contentContainerStyle={{ paddingBottom: explanationBottomPadding }}
      >
        <Pressable {...copyButton(core || detail, copy)} className="gap-1">
          {core ? (
            <Text typography="label" weight="semibold">
              {core}
            </Text>
          ) : null}
          {detail ? (
            <Text typography={core ? 'detail' : 'body'} className={core && 'text-ink-secondary'}>
              {detail}
            </Text>
          ) : null}
        </Pressable>
      </ScrollView>
    )
  }
  // The placeholder has the greatest height that the scroll area may reach, so the meaning that
  // replaces it takes no more room.
  if (loading) {
    return (
      <View role="progressbar" aria-label={t('加载中…')} aria-busy className="pointer-events-none">
        <Skeleton style={{ height: explanationMaxHeight }} />
      </View>
    )
  }
  // A failed lookup without a meaning ends here too, with the retry button further down the card.
  return (
    <Text typography="caption" className="text-ink-tertiary">
      {t('当前材料未提供句中解释。')}
    </Text>
  )
}

/**
 * `text` only completes the accessible label; what is copied is up to `onPress`. For a meaning
 * with two parts the label names just the first.
 */
const copyButton = (text: string, onPress: () => void) => ({
  role: 'button' as const,
  'aria-label': t('复制') + t('：') + text,
  onPress,
})

/** Once for each selection that has an explanation. */
function useViewedEvent(selectionKey: string | undefined, clipId: string | undefined): void {
  // Holds the last reported key only. If the text of A vanishes and returns, A is reported once;
  // going from A to B and back reports A again, as does a new mount.
  const reported = useRef<string>(undefined)
  useEffect(() => {
    // The key is stored only once a clip is known too, so a clip id that arrives late still gets
    // its event. Another clip under the same key isn't reported.
    if (!clipId || !selectionKey || selectionKey === reported.current) return
    reported.current = selectionKey
    captureProduct('word_definition_viewed', clipProductContext(clipId))
  }, [selectionKey, clipId])
}
