/*
 * Draws the top of the study home: a scene with the search button and the mastered count, then a
 * card that names the chosen collections beside an optional filter button, then the status tabs.
 * The whole props object goes on to the two private parts, which pick what they need. Tab, counts
 * and filters all come from the screen, and a press goes back to it through a callback. A count
 * that isn't there yet is kept apart from zero, so a load doesn't look like an empty collection.
 */
import { use } from 'react'
import { View, useWindowDimensions } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { formatNumber, t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Control, IconControl, RAISED } from '@/ui/Control'
import { toggledState } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useSpokenHint } from '@/ui/useSpokenHint'
import { VocabularyHeaderArt } from '../art/VocabularyHeaderArt'
import { idOf } from '../controls/idOf'
import { joinParts } from '../controls/joinParts'
import { TabBar } from '../controls/TabBar'
import { VOCABULARY_STATUS_TABS, type LearningCenterHomeProps } from './LearningCenterHomeProps'

const { vocabularyArtwork, interaction, iconSize, settingsCell } = nativeVisualTokens

/**
 * The inset is added to the least height and to the top padding alike, so the room under the
 * status bar is the same with or without a notch. The search button is out of the flow at that
 * inset, in the strip that the padding keeps free. countScope is text, so equal labels and books
 * give an equal scope even from new arrays: no filter and books a and b give [[],["a","b"]], and
 * books not yet loaded give [[],null].
 */
export function StudyHomeHeader(props: LearningCenterHomeProps) {
  const { active = true, books, filterLabels = [], onFilters } = props
  // The context is read directly because the library's own hook throws without a provider; here
  // the inset is then 0.
  const topInset = use(SafeAreaInsetsContext)?.top ?? 0
  // Chosen as a whole: a null inside tabCounts reaches its tab as null and isn't filled in from
  // counts. The mastered summary goes on reading counts.
  const counts = props.tabCounts ?? props.counts
  const isFiltered = filterLabels.length > 0
  return (
    <>
      <View
        className="justify-center px-page"
        style={{
          minHeight: topInset + vocabularyArtwork.minimumHeader,
          paddingTop: topInset + interaction.minimumTouch,
        }}
      >
        <VocabularyHeaderArt active={active} topInset={topInset} words={props.headerWords ?? []} />
        <Control
          aria-label={t('查词')}
          onPress={props.onSearch}
          className="absolute right-page h-11 justify-end"
          style={{ top: topInset }}
        >
          <View className={cn('h-9 flex-row items-center gap-1.5 rounded-full px-3', RAISED)}>
            <BrandIcon name="vocab.search" size={iconSize.ui} aria-hidden />
            <Text typography="detail" weight="medium">
              {t('查词')}
            </Text>
          </View>
        </Control>
        <MasteredSummary {...props} />
      </View>
      <View className="flex-row items-center gap-1 px-page pb-1">
        <CollectionCard {...props} />
        {onFilters && (
          <IconControl
            {...toggledState(isFiltered)}
            label={t('筛选词表')}
            icon="vocab.filter"
            ink={isFiltered ? 'text-learning' : 'text-ink-secondary'}
            onPress={onFilters}
            className="-mr-2"
          />
        )}
      </View>
      <TabBar
        items={VOCABULARY_STATUS_TABS.map(({ key, label }) => ({
          key,
          label: t(label),
          count: counts?.[key] ?? null,
        }))}
        selected={props.tab}
        onChange={props.onTab}
        animateCounts={active && !props.updating}
        countScope={JSON.stringify([filterLabels, books?.map(idOf)])}
      />
    </>
  )
}

/**
 * One control is both the button for the explanation and a progress bar to a screen reader, so its
 * label and values must stand for the texts inside it.
 */
function MasteredSummary({ counts, onProgressHelp }: LearningCenterHomeProps) {
  const { minSize, maxSize, widthRatio, lineRatio, trackingRatio } = vocabularyArtwork.progressCount
  // The size follows the window between two bounds. With a ratio of 0.1 and bounds of 32 and 48,
  // say, a width of 390 gives 39, 300 gives 32 and 800 gives 48. Line height and letter spacing
  // are shares of the result, so they scale with it.
  const fontSize = Math.min(maxSize, Math.max(minSize, useWindowDimensions().width * widthRatio))
  const { hintProps, hintText } = useSpokenHint(t('掌握进度说明'))
  const mastered = counts?.known ?? 0
  // A given total wins, even one of 0; else the three states are added up: 5 to do, 3 in learning
  // and 2 known make 10.
  const total = counts ? (counts.all ?? counts.todo + counts.learning + counts.known) : 0
  // The dash depends on the counts as a whole, so a real zero is still written as a number.
  const written = (count: number) => (counts ? formatNumber(count) : '–')
  return (
    <Control
      role="progressbar"
      aria-label={t('掌握进度')}
      {...hintProps}
      aria-valuemin={0}
      aria-valuemax={total}
      aria-valuenow={mastered}
      onPress={onProgressHelp}
      className="gap-1 self-start"
    >
      {hintText}
      <Text typography="caption" weight="semibold" className="text-ink-secondary">
        {t('已掌握')}
      </Text>
      <View className="flex-row items-baseline gap-1.5">
        <Text
          typography="display"
          weight="bold"
          className="tabular-nums"
          style={{
            fontSize,
            lineHeight: fontSize * lineRatio,
            letterSpacing: fontSize * trackingRatio,
          }}
        >
          {written(mastered)}
        </Text>
        <Text
          typography="body"
          className="tabular-nums text-ink-secondary"
        >{`/ ${written(total)} ${t('词', { count: total })}`}</Text>
      </View>
    </Control>
  )
}

/**
 * While books is undefined the middle text stays blank; the invitation to choose comes only when
 * the books are there and their joined titles are empty.
 */
function CollectionCard({ books, onManage }: LearningCenterHomeProps) {
  return (
    <Control
      aria-label={t('管理学习词集')}
      onPress={onManage}
      className={cn('min-h-11 flex-1 flex-row items-center gap-2 rounded-group px-3', RAISED)}
    >
      <BrandIcon name="tab.vocab" size={iconSize.micro} className="text-learning" aria-hidden />
      <Text typography="detail" weight="semibold">
        {t('学习词单')}
      </Text>
      <Text typography="detail" numberOfLines={1} className="flex-1 text-ink-secondary">
        {books && (joinParts(books.map(({ title }) => title)) || t('选择学习词集'))}
      </Text>
      <BrandIcon
        name="nav.chevron-right"
        size={settingsCell.accessoryIconSize}
        className="text-ink-tertiary"
        aria-hidden
      />
    </Control>
  )
}
