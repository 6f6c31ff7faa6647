import { requireNativeView } from 'expo'
import { unwrapped } from '../nativeEvents'
import type { WithNativeEvents } from '../nativeEvents'
import type { FeedPager, FeedPagerProps } from './contract'

const Pager = requireNativeView<WithNativeEvents<FeedPagerProps>>('PeltoPlayback', 'FeedPager')

export const NativeFeedPager: FeedPager = (props) => (
  <Pager
    {...props}
    onPageSelected={unwrapped(props.onPageSelected)}
    onForwardSwipeAttempt={unwrapped(props.onForwardSwipeAttempt)}
    onMotion={unwrapped(props.onMotion)}
  />
)
