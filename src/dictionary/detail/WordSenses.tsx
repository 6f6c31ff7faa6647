/*
 * Draws the senses of a word once loading has ended: an error with a retry button, a line saying
 * that nothing is available, or the list itself. `senseRows` prepares the rows, and the list is
 * cut short until `meaningsExpanded` is set. That flag belongs to the caller, so the button below
 * the list only asks for it. While a word is loading, `WordSensesSkeleton` takes this place, as
 * the state type of `WordSenses` rules loading out.
 */
import { Pressable, View } from 'react-native'
import { t } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { FieldError } from '@/ui/notices/notices'
import { pressOpacity } from '@/ui/pressFeedback'
import { Skeleton } from '@/ui/Skeleton'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { senseRows, type SenseRow } from './senseRows'
import type { WordDetailState } from './WordDetailState'

const SENSES_AT_FIRST = 2

type WordSensesProps = {
  state: Exclude<WordDetailState, { status: 'loading' }>
  /**
   * Passed on to `senseRows`, which shows readings on the senses only if one of them differs from
   * this.
   */
  headlineReading: string
  meaningsExpanded: boolean
  onExpandMeanings: () => void
  onRetry: () => void
}

export function WordSenses({ state, ...props }: WordSensesProps) {
  if (state.status === 'failed') {
    return (
      <View className="gap-2">
        <FieldError>{state.error}</FieldError>
        <AppButton variant="secondary" className="self-start" onPress={() => props.onRetry()}>
          {t('重试')}
        </AppButton>
      </View>
    )
  }
  const rows = senseRows(state.entry, props.headlineReading)
  // Holds for a null entry as well as for one whose definitions have no senses.
  if (rows.length === 0) {
    return (
      <Text typography="body" className="text-ink-secondary">
        {t('这条释义当前不可用。')}
      </Text>
    )
  }
  // Of five rows, two are shown at first and the button offers the other three. With one or two
  // rows nothing is cut, and the button is absent even while `meaningsExpanded` is false.
  const shown = props.meaningsExpanded ? rows : rows.slice(0, SENSES_AT_FIRST)
  // Numbering goes by all rows, not by those shown, so it doesn't change on expanding. A single
  // sense has no number.
  return (
    <View>
      {shown.map((row, index) => (
        <Sense key={index} {...row} index={index} numbered={rows.length > 1} />
      ))}
      {shown.length < rows.length && (
        <Pressable
          role="button"
          onPress={() => props.onExpandMeanings()}
          className="min-h-11 flex-row items-center gap-1 self-start"
          style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
        >
          <Text typography="detail" weight="medium" className="text-learning">
            {t('展开其余 {{count}} 条释义', { count: rows.length - shown.length })}
          </Text>
          <BrandIcon
            aria-hidden
            name="nav.chevron-down"
            size={nativeVisualTokens.wordDetail.disclosureIconSize}
            className="text-learning"
          />
        </Pressable>
      )}
    </View>
  )
}

/**
 * The index counts from 0 and the printed number from 1. A rule is drawn above each sense but the
 * first, so none trails after the last.
 */
function Sense({ index, numbered, ...row }: SenseRow & { index: number; numbered: boolean }) {
  return (
    <View className={cn('flex-row gap-3 pb-3', index > 0 && 'border-t border-rule pt-3')}>
      {numbered && (
        <Text typography="label" className="min-w-3 text-ink-tertiary">
          {index + 1}
        </Text>
      )}
      <View className="flex-1 gap-1.5">
        <Text selectable typography="label" weight="semibold">
          {row.gloss}
        </Text>
        {row.tags ? (
          <View className="max-w-full self-start rounded-thumb bg-fill px-1.5 py-0.5">
            <Text typography="caption" className="text-ink-secondary">
              {row.tags}
            </Text>
          </View>
        ) : null}
        <Note text={row.japanese} language="ja" />
        <Note text={row.chinese} />
        <Note text={row.explanation} />
      </View>
    </View>
  )
}

function Note({ text, language }: { text: string; language?: string }) {
  // `senseRows` empties a text that would repeat another. Returning null keeps it from taking up a
  // gap in the column.
  if (!text) return null
  return (
    <Text selectable typography="detail" language={language} className="text-ink-secondary">
      {text}
    </Text>
  )
}

/**
 * The two blocks match the value of `SENSES_AT_FIRST` but aren't derived from it, so a change
 * there has to be repeated here.
 */
export function WordSensesSkeleton() {
  return (
    <View
      testID="word-detail-skeleton"
      role="progressbar"
      aria-label={t('正在加载释义')}
      aria-busy
      className="gap-5"
    >
      <Skeleton className="h-5 w-16" />
      {[0, 1].map((sense) => (
        <View key={sense} className="gap-2">
          <Skeleton className="h-5 w-1/2" />
          <Skeleton className="h-4 w-16" />
          <Skeleton className="h-3.5 w-full" />
          <Skeleton className="h-3.5 w-3/4" />
        </View>
      ))}
    </View>
  )
}
