// Packaged pictures and animations that several stages show.
import type { ImageStyle, ViewStyle } from 'react-native'
import { Image } from '@/platform/image'
import { RiveArtwork } from '@/ui/AnimatedArtwork'
import firePoster from '../../../assets/animations/streak-fire-poster.webp'
import fire from '../../../assets/animations/streak-fire.riv'
import hiraganaPoster from '../../../assets/mascot/path/path-preview-hiragana-fox-and-leaf-poster.webp'
import hiragana from '../../../assets/mascot/path/path-preview-hiragana.riv'
import capybara from '../../../assets/mascot/path/side-scenes/capybara-boots.png'

/**
 * Sets no size or place of its own, so the caller's `style` has to. The stages lay it absolutely
 * over a corner of the fox.
 */
export const Flame = ({ style }: { style: ViewStyle }) => (
  <RiveArtwork source={fire} poster={firePoster} playing style={style} />
)

/**
 * Takes no phase, so a scene can show it without reading the clock.
 */
export const KanaFox = ({ style }: { style: ViewStyle }) => (
  <RiveArtwork source={hiragana} poster={hiraganaPoster} playing style={style} />
)

/**
 * A still picture. `contain` keeps its proportions, so boxes of 84 by 76 and 58 by 52 both show it
 * whole.
 */
export const Capybara = ({ style }: { style: ImageStyle }) => (
  <Image source={capybara} fit="contain" style={style} />
)
