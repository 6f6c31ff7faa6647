/*
 * Builds a press-down effect from two stacked layers: a lip that stays in place and a face that
 * moves down over it while the press lasts. The pressed flag comes from `Pressable` itself, so
 * there is no state to keep here. Callers supply the colours, the radius and the content.
 */
import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import { cn } from '@/ui/classNames'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'

type RaisedButtonProps = {
  testID: string
  /** Classes of the base, and of what stands on it. */
  lip: string
  face: string
  /**
   * Shared by the press area, the lip and the face, so that their corners coincide when the face
   * is down.
   */
  radius: number
  onPress: () => void
  children: ReactNode
}

/**
 * `actionDepth` has to be the same in three places: the bottom padding, the top of the lip and the
 * shift of the face. With a depth of 4 and a face 44 high, the button is 48 high, the lip spans 4
 * to 48, and the pressed face moves from 0–44 to exactly 4–48. The shift is a transform, so
 * nothing around the button moves.
 */
const { actionDepth, actionHeight } = COURSE_PATH_LAYOUT.selector

/** A face on a lip, onto which it sinks while it is pressed. */
export function RaisedButton({ testID, lip, face, radius, onPress, children }: RaisedButtonProps) {
  return (
    <Pressable
      testID={testID}
      role="button"
      onPress={onPress}
      style={{ borderRadius: radius, paddingBottom: actionDepth }}
    >
      {({ pressed }) => (
        <>
          <View
            className={cn('absolute inset-0', lip)}
            style={{ top: actionDepth, borderRadius: radius }}
          />
          <View
            className={cn('flex-row items-center justify-center gap-2 py-2', face)}
            style={{
              minHeight: actionHeight,
              borderRadius: radius,
              transform: [{ translateY: pressed ? actionDepth : 0 }],
            }}
          >
            {children}
          </View>
        </>
      )}
    </Pressable>
  )
}
