/*
 * Lists the first few word books with a progress bar for each, and renders nothing without books.
 * The card cuts the list to length, and each row turns its book's percentage into one whole
 * number. The bar's width, its colour, the printed figure and the value for screen readers all
 * come from that number, so they agree.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { GrowthBook, LearningGrowthSnapshot } from '@/learning/growth/LearningGrowthSnapshot'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { Card } from '../Card'
import { MetricCardHeader } from './MetricCardHeader'

/**
 * Nothing is sorted here: the first three in the snapshot's order are shown.
 */
const BOOKS_SHOWN = 3

export function WordbookProgressCard({ growth: { books } }: { growth: LearningGrowthSnapshot }) {
  // Returns before the card is built, or its heading would stand over nothing.
  if (books.length === 0) return null
  return (
    <Card>
      <MetricCardHeader icon="vocab.batch" title={t('学习词单')} accentClass="text-action-text" />
      {books.slice(0, BOOKS_SHOWN).map((book) => (
        <BookProgress key={book.id} book={book} />
      ))}
    </Card>
  )
}

function BookProgress({ book }: { book: GrowthBook }) {
  // Rounded and then held within 0 and 100, so that the bar can't leave its track: 33.3 gives 33,
  // 104 gives 100, and 99.6 gives 100 and with it the bg-known colour.
  const percent = Math.min(100, Math.max(0, Math.round(book.percent)))
  return (
    <View
      accessible
      role="progressbar"
      aria-label={book.title}
      aria-valuenow={percent}
      className="gap-1.5"
    >
      <View className="flex-row items-center gap-3">
        <Text typography="detail" weight="medium" numberOfLines={1} className="flex-1">
          {book.title}
        </Text>
        <Text typography="caption" weight="semibold" className="text-ink-secondary tabular-nums">
          {percent}%
        </Text>
      </View>
      <View
        className="overflow-hidden rounded-full bg-fill"
        style={{ height: nativeVisualTokens.growthDashboard.bookBarHeight }}
      >
        <View
          className={cn('h-full rounded-full', percent === 100 ? 'bg-known' : 'bg-action')}
          style={{ width: `${percent}%` }}
        />
      </View>
    </View>
  )
}
