/*
 * Puts together a travel picture from a tilted map, two speech bubbles, a train and a fox, each
 * layer over the one before. The bubbles and the train read the phase separately, and the rest
 * stands still. Their movements are built from whole swings, so they end a period where they began
 * it and the loop shows no jump.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import Svg, { Circle, G, Path } from 'react-native-svg'
import { swing, usePhase } from '@/onboarding/art/Pulse'
import { usePalette } from '@/onboarding/shared/drawing'
import { Image } from '@/platform/image'
import train from '../../../../assets/mascot/path/side-scenes/blue-train.png'
import fox from '../../../../assets/mascot/path/side-scenes/fox-camera.png'
import map from '../../../../assets/mascot/path/side-scenes/route-map.png'

export function TravelScene() {
  // The train's image is created here and passed down as a child, so `Rattling` can move its frame
  // without drawing the image again.
  return (
    <>
      <View className="absolute top-0 left-7" style={{ transform: [{ rotate: '-4deg' }] }}>
        <Image source={map} fit="contain" style={{ width: 96, height: 66 }} />
      </View>
      <Conversation />
      <Rattling>
        <Image source={train} fit="contain" style={{ width: 74, height: 46 }} />
      </Rattling>
      <View className="absolute -bottom-1.5 -left-2">
        <Image source={fox} fit="contain" style={{ width: 72, height: 74 }} />
      </View>
    </>
  )
}

/** Two bubbles that speak in turn. */
function Conversation() {
  const color = usePalette()
  const turn = swing(usePhase())
  // A negative share counts as 0, so one bubble rests while the other is up. The upper one gets
  // `turn` and is highest, by 2.5, at phase 0.25. The lower one gets `-turn` and reaches the same
  // height at 0.75.
  const raised = (share: number) => `translate(0 ${-2.5 * Math.max(0, share)})`
  return (
    <View className="absolute -top-1 right-0">
      <Svg width={46} height={50}>
        <G transform={raised(turn)}>
          <Path
            d="M9 4 H23 Q31 4 31 12 V17 Q31 25 23 25 H3 Q1 25 1 23 V12 Q1 4 9 4 Z"
            fill={color('action')}
          />
          {[9.5, 16, 22.5].map((x) => (
            <Circle key={x} cx={x} cy={14.5} r={1.9} fill={color('canvas')} />
          ))}
        </G>
        <G transform={raised(-turn)}>
          <Path
            d="M26 29 H38 Q45 29 45 36 V45 Q45 47 43 47 H26 Q19 47 19 40 V36 Q19 29 26 29 Z"
            fill={color('canvas')}
            stroke={color('rule')}
            strokeWidth={1.2}
          />
          {[26.5, 32, 37.5].map((x) => (
            <Circle key={x} cx={x} cy={38} r={1.6} fill={color('ink-tertiary')} />
          ))}
        </G>
      </Svg>
    </View>
  )
}

function Rattling({ children }: { children: ReactNode }) {
  const phase = usePhase()
  // In one period the train sways once, by 4 to either side, and hops four times, as the doubled
  // phase swings twice and `Math.abs` turns each dip into a hop. At phase 0.125 it is about 2.8 to
  // the right and at its highest, 1.6 up.
  const transform = [
    { translateX: 4 * swing(phase) },
    { translateY: -1.6 * Math.abs(swing(2 * phase)) },
  ]
  return (
    <View className="absolute right-0 bottom-0" style={{ transform }}>
      {children}
    </View>
  )
}
