import { View } from 'react-native'
import { createMountedViews } from '../mountedViews'
import type { FeedPager, FeedPagerProps, KeepTouch } from './contract'

const { useMountedView, list } = createMountedViews<FeedPagerProps>()

/** A test swipes by sending the pager's events through these props. */
export const mountedPagers = list

export const NativeFeedPager: FeedPager = (props) => {
  useMountedView(props)
  return (
    <View testID={props.testID} style={props.style}>
      {props.children}
    </View>
  )
}

export const keepTouch: KeepTouch = () => {}
