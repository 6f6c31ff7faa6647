// Every layer of the fox covers the whole canvas, so a part's place on its layer is its place on the fox.
import { memo } from 'react'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg from 'react-native-svg'
import { Image } from '@/platform/image'
import type { FoxPose } from './computePose'
import type { FoxColors } from './useFoxColors'

export const CANVAS = { width: 599, height: 656 }

export type Point = readonly [x: number, y: number]
export type FoxPartProps = { pose: FoxPose; colors: FoxColors }

type PictureProps = { source: number; onDisplay?: () => void }

export const Picture = memo(function Picture(props: PictureProps) {
  return <Image {...props} fit="contain" style={StyleSheet.absoluteFill} />
})

/** A layer of shapes, in the units of the canvas. */
export function Shapes({ children }: { children: ReactNode }) {
  return (
    <Svg
      viewBox={`0 0 ${CANVAS.width} ${CANVAS.height}`}
      width="100%"
      height="100%"
      style={[StyleSheet.absoluteFill]}
    >
      {children}
    </Svg>
  )
}

type JointProps = {
  /** Points on the screen for one unit of the canvas. */
  unit: number
  pivot: Point
  degrees?: number
  down?: number
  stretch?: Point
  opacity?: number
  children: ReactNode
}

/** Stretches and turns its layers about a point of the canvas, then moves them down. */
export function Joint({
  unit,
  pivot,
  degrees = 0,
  down = 0,
  stretch = [1, 1],
  opacity,
  children,
}: JointProps) {
  const transformOrigin: [number, number, number] = [pivot[0] * unit, pivot[1] * unit, 0]
  const transform = [
    { translateY: down * unit },
    { rotate: `${degrees}deg` },
    { scaleX: stretch[0] },
    { scaleY: stretch[1] },
  ]
  return (
    <View style={[StyleSheet.absoluteFill, { transformOrigin, transform, opacity }]}>
      {children}
    </View>
  )
}

/** A path from one point to another, bent towards a third. */
export const curve = (from: Point, bend: Point, to: Point) =>
  `M${from.join(' ')} Q${bend.join(' ')} ${to.join(' ')}`

/** Shapes in a frame that is moved to a point and turned there. */
export const frameAt = (x: number, y: number, degrees = 0) =>
  `translate(${x} ${y}) rotate(${degrees})`
