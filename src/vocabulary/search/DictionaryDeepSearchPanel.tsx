import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Control, RAISED } from '@/ui/Control'
import { InlineNotice } from '@/ui/notices/notices'
import { SpeakButton } from '@/ui/SpeakButton'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { AiExpressionCard, AiTermCard } from './aiCards'
import { Markdown } from './Markdown'
import type {
  AiLinkedToken,
  AiResult,
  DictionarySuggestHit,
  DictionarySuggestResult,
} from './searchResults'
import { TypingIndicator } from './TypingIndicator'
import { retryAction } from '../controls/retryAction'
import { isDeepSearchShown, type DeepSearchState } from './useDeepSearch'
import { WordChips } from './WordChips'

export type DictionaryDeepSearchPanelProps = {
  query: string
  suggest: DictionarySuggestResult | null
  deep: DeepSearchState
  recommended: boolean
  speakingText?: string | null
  loadingSpeechText?: string | null
  onTriggerDeep: () => void
  onOpenAssistant: (text: string) => void
  onRequestConsent: () => void
  onSpeakText: (text: string, reading?: string, pitchAccent?: string) => void
  onOpenToken: (token: AiLinkedToken) => void
  onOpenRelatedHit: (hit: DictionarySuggestHit) => void
}

const { micro: SMALL_ICON, ui: ICON } = nativeVisualTokens.iconSize
const SHOWN_RELATED_WORDS = 6
const JAPANESE_LETTER = /[\u3040-\u30ff\u3400-\u4dbf\u4e00-\u9fff]/

/** Stands above the search's results: offers the deep search, and shows what it finds. */
export function DictionaryDeepSearchPanel(given: DictionaryDeepSearchPanelProps) {
  useTranslation()
  const props = { ...given, query: given.query.trim() }
  const { query, suggest, deep, recommended } = props
  if (query === '') return null
  return (
    <View className="px-page">
      {suggest?.queryBanner && (
        <View className="mb-3 flex-row items-center gap-1.5">
          <BrandIcon
            name="target.info"
            size={SMALL_ICON}
            className="text-ink-tertiary"
            aria-hidden
          />
          <Banner {...suggest.queryBanner} />
        </View>
      )}
      {isDeepSearchShown(deep, query) ? (
        <DeepCard {...props} />
      ) : (
        (recommended || suggest?.canDeepSearch) && <EntryRow {...props} />
      )}
    </View>
  )
}

function Banner(words: { from: string; to: string }) {
  // Without variables the text keeps their places, wherever a language has them.
  const parts = t('已自动识别「{{from}}」→「{{to}}」').split(/\{\{(from|to)\}\}/)
  return (
    <Text typography="caption" numberOfLines={2} className="flex-1 text-ink-secondary">
      {parts.map((part, index) =>
        part === 'from' || part === 'to' ? (
          <Text key={index} typography="caption" language="ja" className="text-ink-secondary">
            {words[part]}
          </Text>
        ) : (
          part
        ),
      )}
    </Text>
  )
}

function EntryRow({
  query,
  suggest,
  onTriggerDeep,
  onOpenAssistant,
}: DictionaryDeepSearchPanelProps) {
  return (
    <View className="mb-3 flex-row gap-2">
      <Control
        aria-label={t('AI 深度解析')}
        onPress={onTriggerDeep}
        className={cn('flex-1 flex-row items-center gap-2.5 rounded-group px-3 py-2.5', RAISED)}
      >
        <BrandIcon name="clip.explain" size={ICON} className="text-learning" aria-hidden />
        <View className="flex-1">
          <Text typography="detail" weight="semibold" numberOfLines={1}>
            {suggest?.deepSearchLabel ?? t('AI 深度解析')}
          </Text>
          <Text typography="caption" numberOfLines={1} className="text-ink-tertiary">
            {t('语义拓展、词条解析与地道表达')}
          </Text>
        </View>
        <BrandIcon
          name="nav.chevron-right"
          size={SMALL_ICON}
          className="text-ink-tertiary"
          aria-hidden
        />
      </Control>
      <Control
        aria-label={t('问 AI 助手')}
        onPress={() => onOpenAssistant(query)}
        className="justify-center rounded-group bg-learning-soft px-3"
      >
        <Text typography="caption" weight="semibold" className="text-learning">
          {t('问 AI 助手')}
        </Text>
      </Control>
    </View>
  )
}

function DeepCard(props: DictionaryDeepSearchPanelProps) {
  const { status, stageLabel, aiResult, aiGated, aiError, relatedHits } = props.deep
  return (
    <View testID="deep-search" className="mb-3 gap-3 rounded-sheet border border-rule p-3">
      <View className="flex-row items-center gap-2">
        <BrandIcon name="clip.explain" size={ICON} className="text-learning" aria-hidden />
        <Text role="heading" aria-level={2} typography="body" weight="semibold" className="flex-1">
          {aiResult?.sourceLabel ?? t('AI 深度解析')}
        </Text>
        <Control
          aria-label={t('继续追问')}
          onPress={() => props.onOpenAssistant(props.query)}
          className="-my-2 min-h-11 flex-row items-center gap-0.5"
        >
          <Text typography="detail" weight="medium" className="text-learning">
            {t('继续追问')}
          </Text>
          <BrandIcon
            name="nav.chevron-right"
            size={SMALL_ICON}
            className="text-learning"
            aria-hidden
          />
        </Control>
      </View>
      {status === 'running' && !aiResult && (
        <View className="flex-row items-center gap-2">
          <TypingIndicator />
          <Text typography="caption" aria-live="polite" className="flex-1 text-ink-secondary">
            {stageLabel || t('正在分析语境与语义…')}
          </Text>
        </View>
      )}
      {aiGated && <Gate reason={aiGated.reason} onRequestConsent={props.onRequestConsent} />}
      {aiError ? (
        <InlineNotice action={retryAction(props.onTriggerDeep)}>{aiError}</InlineNotice>
      ) : null}
      {aiResult && <Answer {...props} result={aiResult} />}
      {relatedHits.length > 0 && (
        <View>
          <Text typography="caption" weight="semibold" className="text-ink-tertiary">
            {t('语义关联词')}
          </Text>
          <WordChips
            words={relatedHits.slice(0, SHOWN_RELATED_WORDS)}
            className="bg-canvas"
            onOpen={props.onOpenRelatedHit}
          />
        </View>
      )}
    </View>
  )
}

function Gate({ reason, onRequestConsent }: { reason: string; onRequestConsent: () => void }) {
  const needsConsent = reason === 'consent_required'
  const otherwise = reason === 'quota_exceeded' ? t('本月 AI 额度已用完') : t('AI 深度解析暂未开放')
  return (
    <View className="items-start gap-2 rounded-group bg-canvas p-3">
      <View className="flex-row items-center gap-2 self-stretch">
        <BrandIcon name="status.lock" size={SMALL_ICON} className="text-learning" aria-hidden />
        <Text typography="detail" weight="medium" className="flex-1">
          {needsConsent ? t('需要开启 AI 辅助授权') : otherwise}
        </Text>
      </View>
      {needsConsent && (
        <AppButton size="sm" onPress={onRequestConsent}>
          {t('开启 AI 授权并重试')}
        </AppButton>
      )}
    </View>
  )
}

function Answer({
  result,
  query,
  speakingText,
  loadingSpeechText,
  onSpeakText,
  onOpenToken,
}: DictionaryDeepSearchPanelProps & { result: AiResult }) {
  const { terms, expressions, answerMarkdown } = result
  const card = {
    surface: 'sheet',
    speakingText,
    loadingText: loadingSpeechText,
    onSpeakText,
    onOpenToken,
  } as const
  const hasCards = terms.length + expressions.length > 0
  const linked =
    terms.length === 0 ? result.linkedTokens.filter((token) => token.isContentWord) : []
  return (
    <>
      {terms.map((term, index) => (
        <AiTermCard key={index} card={term} {...card} />
      ))}
      {!hasCards && answerMarkdown !== '' && JAPANESE_LETTER.test(query) && (
        <View className="flex-row items-center gap-2">
          <Text typography="title" weight="bold" language="ja" selectable className="flex-1">
            {query}
          </Text>
          <SpeakButton
            word={query}
            playing={speakingText === query}
            loading={loadingSpeechText === query}
            onPress={() => onSpeakText(query)}
          />
        </View>
      )}
      {answerMarkdown !== '' && <Markdown text={answerMarkdown} typography="detail" />}
      {expressions.map((expression, index) => (
        <AiExpressionCard key={index} card={expression} {...card} />
      ))}
      {linked.length > 0 && <WordChips words={linked} className="bg-canvas" onOpen={onOpenToken} />}
    </>
  )
}
