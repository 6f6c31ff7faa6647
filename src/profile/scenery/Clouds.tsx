/*
 * Lets clouds drift from left to right across the profile's scenery, over and over. Each entry of
 * a constant table gets one clock, which moves the cloud together with its shadow and, on request,
 * a second cloud in the upper sky that runs ahead. An animated style works out the position from
 * the clock, so moving takes no new React render. Clouds and shadows share one outline, stretched
 * to size and filled with a gradient or a flat colour.
 */
import type { ReactNode } from 'react'
import { useWindowDimensions, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import Svg, { Defs, LinearGradient, Path, Stop } from 'react-native-svg'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useDrawingId } from '@/ui/useDrawingId'
import type { ProfileScene } from './profileSceneryAt'
import { useLoopClock, type Clock } from './useLoopClock'

/** Widths are a share of the window's within bounds, heights a share of the width. */
const SCENE_CLOUDS = [
  {
    ratio: 0.21,
    min: 60,
    max: 84,
    height: 0.42,
    top: '19%',
    upperTop: -40,
    shadowTop: '76%',
    ms: 51_000,
    start: 16 / 51,
    alpha: 1,
  },
  {
    ratio: 0.15,
    min: 46,
    max: 65,
    height: 0.39,
    top: '9%',
    upperTop: -94,
    shadowTop: '79%',
    ms: 66_000,
    start: 2 / 3,
    alpha: 0.8,
  },
] as const

/**
 * Drawn in a box of 100 by 44, which has to match the viewBox in Outline.
 */
const OUTLINE =
  'M1 32 C1 24 8 19 16 20 C18 11 28 7 36 11 C40 2 51 -1 59 2 C66 3 71 8 73 14 C80 11 88 15 90 22 C96 23 99 27 99 32 C99 41 74 42 51 42 C28 42 1 41 1 32 Z'
/** How far beyond the edges a crossing begins and ends. */
const MARGIN = 24
/**
 * The shadow's height as a share of the cloud's.
 */
const SHADOW_FLATNESS = 0.33
/** How far the cloud in the upper sky is ahead, as a share of a crossing. */
const UPPER_LEAD = 0.36

type CloudsProps = { scene: ProfileScene; moving: boolean; withUpperSky: boolean }

/**
 * The duration doubles as the key, so no two entries may have the same one.
 */
export const Clouds = (props: CloudsProps) =>
  SCENE_CLOUDS.map((cloud) => <DriftingCloud key={cloud.ms} cloud={cloud} {...props} />)

function DriftingCloud(props: CloudsProps & { cloud: (typeof SCENE_CLOUDS)[number] }) {
  const { cloud, scene, moving, withUpperSky } = props
  // One id for both drawings of this cloud. The suffixes below keep their gradients apart.
  const id = useDrawingId()
  const shadow = useThemeColor('scenery-cloud-shadow')
  const clock = useLoopClock(moving, { ms: cloud.ms, rest: 0 })
  // In a window 390 wide the first cloud gets 0.21 * 390 = 81.9, and in one of 430 it is held at
  // 84 instead of 90.3.
  const width = Math.min(cloud.max, Math.max(cloud.min, cloud.ratio * useWindowDimensions().width))
  const height = width * cloud.height
  const drift = { clock, width, opacity: cloud.alpha }
  return (
    <>
      <Drift {...drift} start={cloud.start}>
        <View
          className="absolute"
          style={{
            top: cloud.shadowTop,
            left: scene.shadowOffset,
            opacity: scene.daylight * nativeVisualTokens.scenery.cloudShadowStrength,
          }}
        >
          <Outline width={width} height={height * SHADOW_FLATNESS} fill={shadow} />
        </View>
        <View className="absolute" style={{ top: cloud.top }}>
          <SceneCloud id={`${id}-cloud`} width={width} height={height} scene={scene} />
        </View>
      </Drift>
      {withUpperSky && (
        <Drift {...drift} start={cloud.start + UPPER_LEAD}>
          <View className="absolute" style={{ top: cloud.upperTop }}>
            <SceneCloud id={`${id}-upper`} width={width} height={height} scene={scene} />
          </View>
        </Drift>
      )}
    </>
  )
}

type DriftProps = {
  clock: Clock
  /**
   * The share of the crossing already done when the clock reads 0. It may pass 1, as 2 / 3 + 0.36
   * does, because only the fraction of the sum counts.
   */
  start: number
  width: number
  opacity: number
  children: ReactNode
}

function Drift({ clock, start, width, opacity, children }: DriftProps) {
  // The way from just out of sight on the left to just out of sight on the right. For a window of
  // 390 and a cloud of 81.9 it is 519.9, and x runs from -105.9 to 414, which is 24 past the edge.
  // The jump back to the start therefore happens unseen.
  const way = useWindowDimensions().width + width + 2 * MARGIN
  const drift = useAnimatedStyle(() => ({
    transform: [{ translateX: ((clock.get() + start) % 1) * way - width - MARGIN }],
  }))
  // Top and bottom stretch this layer to its parent's height, which the percentages in the
  // children's top refer to.
  return (
    <Animated.View style={[{ position: 'absolute', top: 0, bottom: 0, width, opacity }, drift]}>
      {children}
    </Animated.View>
  )
}

type Size = { width: number; height: number }

/**
 * The id must differ between drawings, since the fill refers to the gradient by it. The upper 28
 * percent keep the top colour before the blend begins.
 */
export const SceneCloud = ({ id, scene, ...size }: Size & { id: string; scene: ProfileScene }) => (
  <Outline {...size} fill={`url(#${id})`}>
    <Defs>
      <LinearGradient id={id} x1="0" y1="0" x2="0" y2="1">
        <Stop offset={0.28} stopColor={scene.cloudTop} />
        <Stop offset={1} stopColor={scene.cloudBase} />
      </LinearGradient>
    </Defs>
  </Outline>
)

/**
 * Without "none" the drawing would keep its proportions and not fill a flat box. A cloud 81.9 wide
 * is about 34.4 high and its shadow only 11.4, both from the same path.
 */
const Outline = ({ fill, children, ...size }: Size & { fill: string; children?: ReactNode }) => (
  <Svg {...size} viewBox="0 0 100 44" preserveAspectRatio="none">
    {children}
    <Path d={OUTLINE} fill={fill} />
  </Svg>
)
