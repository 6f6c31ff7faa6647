import { makeMutable } from 'react-native-reanimated'
import type { Axis } from '../Track'

/** Which pagers leave the finger that is down to a control. Known to the gestures' own thread. */
export const keptTouch = makeMutable<'none' | 'all' | Axis>('none')
