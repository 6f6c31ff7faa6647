import { useEffect, useEffectEvent, useRef } from 'react'
import { StyleSheet } from 'react-native'
import Animated, {
  cancelAnimation,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import Svg, { Path } from 'react-native-svg'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { animationColor } from '../animationColor'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import { FaceFrame, LessonNodeIcon, type FaceProps } from './LessonButtonFace'

type AnimatedFaceProps = FaceProps & {
  activating: boolean
  /** Otherwise it is the current node. A face keeps its role for as long as it is mounted. */
  completing: boolean
  active: boolean
  reducedMotion: boolean
  /** The moment has come to show the node as done. */
  onDone: () => void
}

const { statePhaseMs } = COURSE_PATH_LAYOUT.node
const { shineLeft, shineTop, shineWidth, shineHeight } = COURSE_PATH_LAYOUT.completion
const SHINE =
  'M 0 6 Q 0 0 8 0 L 29 0 L 0 29 Z M 0 40 L 40 0 L 52 0 Q 56 0 56 6 L 16 46 L 6 46 Q 0 46 0 40 Z'

/** The icon shrinks away, and comes back on the new look: a shine when done, the colour when next. */
export function AnimatedLessonButtonFace(props: AnimatedFaceProps) {
  const { node, state, pressed, completing } = props
  const { icon, newLook } = useFaceChange(props)
  const shine = useThemeColor('path-node-shine')
  const action = animationColor(useThemeColor('action'))
  return (
    <FaceFrame node={node} state={state} pressed={pressed} rimmed={completing}>
      {completing ? (
        <Animated.View style={[{ position: 'absolute', left: shineLeft, top: shineTop }, newLook]}>
          <Svg width={shineWidth} height={shineHeight} viewBox={`0 0 ${shineWidth} ${shineHeight}`}>
            <Path d={SHINE} fill={shine} />
          </Svg>
        </Animated.View>
      ) : (
        <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor: action }, newLook]} />
      )}
      <Animated.View style={icon}>
        <LessonNodeIcon node={node} state={state} current={!completing} />
      </Animated.View>
    </FaceFrame>
  )
}

function useFaceChange({
  activating,
  completing,
  active,
  reducedMotion,
  onDone,
}: AnimatedFaceProps) {
  // A node that is current from the start has nothing to change from.
  const changes = activating || completing
  const isDue = useRef(changes)
  const iconScale = useSharedValue(1)
  const newLook = useSharedValue(changes ? 0 : 1)
  const reportDone = useEffectEvent(() => completing && onDone())

  useEffect(() => {
    if (!active) return
    const showNewLook = (target: () => number) => {
      isDue.current = false
      reportDone()
      newLook.set(target())
      iconScale.set(target())
    }
    if (!isDue.current || reducedMotion) return showNewLook(() => 1)
    const timing = { duration: statePhaseMs }
    iconScale.set(withTiming(0, timing))
    const timer = setTimeout(() => showNewLook(() => withTiming(1, timing)), statePhaseMs)
    return () => {
      clearTimeout(timer)
      cancelAnimation(iconScale)
      cancelAnimation(newLook)
    }
  }, [active, reducedMotion, iconScale, newLook])
  return {
    icon: useAnimatedStyle(() => ({ transform: [{ scale: iconScale.get() }] })),
    newLook: useAnimatedStyle(() => ({ opacity: newLook.get() })),
  }
}
