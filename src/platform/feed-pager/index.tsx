import { requireNativeView, requireOptionalNativeModule } from 'expo'
import { unwrapped } from '../nativeEvents'
import type { WithNativeEvents } from '../nativeEvents'
import type { FeedPager, FeedPagerProps, KeepTouch } from './contract'
import { keptTouch } from './phone/keptTouch'
import { PhonePager } from './phone/PhonePager'

function linkedPager(): FeedPager {
  const Pager = requireNativeView<WithNativeEvents<FeedPagerProps>>('PeltoPlayback', 'FeedPager')
  return (props) => (
    <Pager
      {...props}
      onPageSelected={unwrapped(props.onPageSelected)}
      onForwardSwipeAttempt={unwrapped(props.onForwardSwipeAttempt)}
      onMotion={unwrapped(props.onMotion)}
    />
  )
}

export const NativeFeedPager: FeedPager = requireOptionalNativeModule('PeltoPlayback')
  ? linkedPager()
  : PhonePager

export const keepTouch: KeepTouch = (axis) => keptTouch.set(axis ?? 'all')
