/*
 * Lists the looks of the pager, its footer and its dots for a gallery. Two helpers fill in the
 * required props, so that each state names only what sets it apart. No callback does anything, so
 * a state stays as it was drawn.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { FeedFooter } from './FeedFooter'
import { LearningPager } from './LearningPager'
import type { LearningPagerProps } from './LearningPager'
import { ScalingDotsWindow } from './ScalingDotsWindow'
import type { DotsPosition } from './scalingDots'

const nothing = () => {}

/**
 * The fixed height is needed because the feed fills its parent. `props` are spread last, so a
 * state can replace any default.
 */
const pager = (props: Partial<LearningPagerProps>) => (
  <View className="-mx-page h-[640px]">
    <LearningPager
      groups={[{ id: 'empty', ids: ['empty'], selectedId: 'empty' }]}
      selectedId="empty"
      enabled={false}
      onSelect={nothing}
      onSelectGroup={nothing}
      onMotionChange={nothing}
      onEndReached={nothing}
      renderPage={() => null}
      {...props}
    />
  </View>
)

export const learningPagerStates: ComponentStates = {
  name: 'LearningPager',
  states: {
    'failed to open': () =>
      pager({
        opening: true,
        openingError: t('加载失败，请重试'),
        onRetryOpen: nothing,
        onGiveUpOpening: nothing,
      }),
    // Shows the message only because this id equals that of the default group.
    empty: () => pager({ emptyPage: { id: 'empty', message: t('暂时没有更多内容') } }),
    'the footer at the end': () => (
      <View>
        <FeedFooter moreStatus="empty" />
      </View>
    ),
    'the footer after a failure': () => (
      <View>
        <FeedFooter moreStatus="error" onRetryMore={nothing} />
      </View>
    ),
  },
}

/**
 * The dots are positioned absolutely and would give this box no height of their own.
 */
const dots = (position: DotsPosition) => (
  <View className="h-5">
    <ScalingDotsWindow {...position} top={0} onSelect={nothing} />
  </View>
)

/**
 * `activeIndex` counts the word card as page 0, so with a card 1 is the first page after it.
 */
export const scalingDotsStates: ComponentStates = {
  name: 'ScalingDotsWindow',
  states: {
    'the second of three': () => dots({ total: 3, activeIndex: 1 }),
    'the sixth of nine': () => dots({ total: 9, activeIndex: 5 }),
    'on the word card': () => dots({ total: 7, activeIndex: 0, hasLeadingCard: true }),
    'after the word card': () => dots({ total: 2, activeIndex: 1, hasLeadingCard: true }),
  },
}
