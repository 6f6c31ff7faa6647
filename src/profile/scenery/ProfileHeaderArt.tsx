/*
 * Stacks the header's picture from back to front: the sky above, the landscape, glows and stars,
 * clouds, ripples, grass, and last the fade into the page. One scene supplies the colours and
 * strengths, and one `moving` flag tells the animated layers whether to run.
 */
import { memo } from 'react'
import { View } from 'react-native'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { Clouds } from './Clouds'
import { MoonGlow, SunGlow } from './glows'
import { Grass } from './Grass'
import { FadeIntoPage, Landscape, UpperSky } from './Landscape'
import { Stars } from './nightSky'
import { Ripples } from './Ripples'
import { useLoopClock } from './useLoopClock'
import type { ProfileScenery } from './useProfileScenery'

export type ProfileHeaderArtProps = {
  scenery: ProfileScenery
  /**
   * Also has the layers composited as one picture before the opacity is applied, so that
   * overlapping ones don't show through each other.
   */
  dark: boolean
  /**
   * Must be above 0, since Landscape divides by it.
   */
  height: number
  /** How many points of sky lie above the header. */
  skyOverscan: number
}

const { artworkOpacity } = nativeVisualTokens.scenery

/** The creek at this hour. It fills its box and reaches beyond it: the page has to clip it. */
export const ProfileHeaderArt = memo(function ProfileHeaderArt(props: ProfileHeaderArtProps) {
  const { scenery, dark, height, skyOverscan } = props
  const { scene, visible } = scenery
  const moving = !useReducedMotion({ assumed: true }) && visible
  // The sun and the sparkles share this clock, so they breathe in step.
  const glow = useLoopClock(moving, { ms: 24_000, rest: 0.35 })
  // At starlight 0 the moon's glow and the stars aren't mounted; the sun's glow stays mounted and
  // reaches opacity 0 through `daylight`.
  const hasStars = scene.starlight > 0
  return (
    <View
      aria-hidden
      needsOffscreenAlphaCompositing={dark}
      className="pointer-events-none absolute inset-0"
      style={{ opacity: dark ? artworkOpacity.dark : artworkOpacity.light }}
    >
      {skyOverscan > 0 && <UpperSky scene={scene} height={skyOverscan} />}
      <Landscape scene={scene} height={height} />
      {hasStars && <MoonGlow scene={scene} />}
      <SunGlow scene={scene} clock={glow} />
      {hasStars && <Stars starlight={scene.starlight} clock={glow} />}
      <Clouds scene={scene} moving={moving} withUpperSky={skyOverscan > 0} />
      <Ripples color={scene.water} moving={moving} />
      <Grass color={scene.leaf} moving={moving} />
      <FadeIntoPage />
    </View>
  )
})
