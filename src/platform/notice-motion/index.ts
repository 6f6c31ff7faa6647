import { Easing, makeMutable, withSpring, withTiming } from 'react-native-reanimated'
import { runOnUISync } from 'react-native-worklets'
import type { NoticeMotion } from './contract'
import { noticeSpring } from './noticeSpring'

export const noticeMotion: NoticeMotion = {
  createNoticeMotion(shape) {
    const { hiddenOpacity, visibleOpacity, compactScale, visibleScale } = shape
    const fade = { duration: shape.opacityMs, easing: Easing.inOut(Easing.sin) }
    const spring = noticeSpring(shape)
    return {
      noticeEnter: () => {
        'worklet'
        return {
          initialValues: { opacity: hiddenOpacity, transform: [{ scale: compactScale }] },
          animations: {
            opacity: withTiming(visibleOpacity, fade),
            transform: [{ scale: withSpring(visibleScale, spring) }],
          },
        }
      },
      noticeRestore: () => {
        'worklet'
        return {
          initialValues: { opacity: visibleOpacity, transform: [{ scale: visibleScale }] },
          animations: {},
        }
      },
      createNoticeExit(initiallyImmediate) {
        // Lives where animations run: the exit reads it there at the moment it starts.
        const immediate = makeMutable(initiallyImmediate)
        return {
          animation: () => {
            'worklet'
            if (immediate.value) {
              return {
                initialValues: { opacity: hiddenOpacity, transform: [{ scale: visibleScale }] },
                animations: {},
              }
            }
            return {
              initialValues: { opacity: visibleOpacity, transform: [{ scale: visibleScale }] },
              animations: {
                opacity: withTiming(hiddenOpacity, fade),
                transform: [{ scale: withSpring(compactScale, spring) }],
              },
            }
          },
          hideImmediately: () =>
            runOnUISync(() => {
              'worklet'
              immediate.value = true
            }),
        }
      },
    }
  },
}
