import { View } from 'react-native'
import Svg, { Defs, Image, LinearGradient, Rect, Stop } from 'react-native-svg'
import creek from '../../../assets/profile/creek-daylight.webp'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { useDrawingId } from '@/ui/useDrawingId'
import { profileHeaderLayout } from '../profileHeaderLayout'
import { UpperStars } from './nightSky'
import type { ProfileScene } from './profileSceneryAt'

const { artFadeBleed, artFadeStops } = profileHeaderLayout
const STRETCHED = { width: '100%', height: '100%', preserveAspectRatio: 'none' }
/** The upper part of the picture that shows only sky. */
const SKY_PERCENT = 16

/** One picture by daylight, tinted by the sky of the hour. */
export function Landscape({ scene, height }: { scene: ProfileScene; height: number }) {
  const tint = `${useDrawingId()}-sky`
  const { sky, horizon } = scene
  return (
    <View className="absolute inset-0" style={{ bottom: -artFadeBleed }}>
      <Svg {...STRETCHED} viewBox={`0 0 100 ${100 + (artFadeBleed / height) * 100}`}>
        <Defs>
          <LinearGradient id={tint} x1="0" y1="0" x2="0" y2="1">
            <Stop offset={0} stopColor={opaque(sky.color)} stopOpacity={sky.alpha} />
            <Stop offset={0.49} stopColor={opaque(horizon.color)} stopOpacity={horizon.alpha} />
            <Stop offset={0.88} stopColor={opaque(horizon.color)} stopOpacity={0} />
          </LinearGradient>
        </Defs>
        <Picture mirroredAt={99.75} />
        <Picture />
        <Rect width={100} height={100} fill={`url(#${tint})`} />
      </Svg>
    </View>
  )
}

/** What shows above the header when the page is pulled down. One point overlaps, against a seam. */
export const UpperSky = ({ scene, height }: { scene: ProfileScene; height: number }) => (
  <View className="absolute inset-x-0" style={{ top: -height, height: height + 1 }}>
    <Svg {...STRETCHED} viewBox={`0 0 100 ${SKY_PERCENT}`}>
      <Picture mirroredAt={SKY_PERCENT / 2} />
      <Rect width={100} height={SKY_PERCENT} fill={scene.sky.color} />
    </Svg>
    {scene.starlight > 0 && <UpperStars starlight={scene.starlight} />}
  </View>
)

/** One point longer than the landscape, whose last row would otherwise show as a line. */
export function FadeIntoPage() {
  const fade = `${useDrawingId()}-fade`
  const page = useThemeColor('sheet')
  return (
    <View className="absolute inset-0" style={{ bottom: -artFadeBleed - 1 }}>
      <Svg {...STRETCHED}>
        <Defs>
          <LinearGradient id={fade} x1="0" y1="0" x2="0" y2="1">
            {artFadeStops.map(([offset, opacity]) => (
              <Stop key={offset} offset={offset} stopColor={page} stopOpacity={opacity} />
            ))}
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${fade})`} />
      </Svg>
    </View>
  )
}

const Picture = ({ mirroredAt }: { mirroredAt?: number }) => (
  <Image
    href={creek}
    width={100}
    height={100}
    preserveAspectRatio="none"
    transform={mirroredAt === undefined ? undefined : `matrix(1 0 0 -1 0 ${2 * mirroredAt})`}
  />
)

/** A browser multiplies a stop's opacity with its colour's own, a phone replaces it. */
const opaque = (color: string) => color.slice(0, 7)
