import { makeMutable } from 'react-native-reanimated'

/** Whether the finger that is down moves a control, and no pages. Known to the gestures' own thread. */
export const keptTouch = makeMutable(false)
