import { StyleSheet, View } from 'react-native'
import Animated, { interpolate, useAnimatedStyle, type SharedValue } from 'react-native-reanimated'
import { BrandIcon } from '@/ui/BrandIcon'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { FoxLayer, type FoxLayerName } from './FoxLayer'
import { CARD, CARD_SLOTS, DRAWN_ARM_ANGLE, handAt, SHOULDER, TUCK } from './handPath'
import { FOX_ASPECT } from './headerGeometry'
import { useStudyCycle } from './useStudyCycle'

type StudyingFoxProps = { width: number; words: readonly string[]; moving: boolean }
type Timed = { clock: SharedValue<number> }

const { sceneInset, sceneBottom, expressionIcon } = nativeVisualTokens.vocabularyArtwork

/** Degrees at these moments of the cycle. */
const POSE_MOMENTS = [0, 0.22, 0.45, 0.7, 0.88, 1]
const TAIL_TURNS = [0, -2, -7, 3, 0, 0]
const HEAD_TURNS = [0, 2, 4, 1, -2, 0]
const PUZZLED_HEAD_TURNS = [0, 2, 6, 4, -1, 0]

const CARD_LINES = 2
const CARD_FONT_SIZE = 12
/** Border and padding. */
const CARD_INSET = 3

/** One cycle after the other: it just reads, it wonders, it understands. */
const EXPRESSIONS = [null, 'status.help', 'course.hint'] as const

/** Takes the front card from its stack, studies it, and tucks it in at the back. */
export function StudyingFox({ width, words, moving }: StudyingFoxProps) {
  const { count, clock } = useStudyCycle(moving)
  const expression = EXPRESSIONS[count % EXPRESSIONS.length]
  const headTurns = expression === 'status.help' ? PUZZLED_HEAD_TURNS : HEAD_TURNS
  return (
    <View
      className="absolute"
      style={{ right: sceneInset, bottom: sceneBottom, width, height: width * FOX_ASPECT }}
    >
      <View className="absolute bottom-0 left-[28%] h-2 w-1/2 rounded-full bg-ink/10" />
      <Turning layer="tail" zIndex={1} pivot="66% 79%" turns={TAIL_TURNS} clock={clock} />
      <Still layer="body" zIndex={1} />
      <Reaching layer="arm" width={width} clock={clock} />
      <Still layer="braceArm" zIndex={2} />
      <Turning layer="head" zIndex={4} pivot="54% 53%" turns={headTurns} clock={clock} />
      {words.map((word, place) => (
        <WordCard key={place} word={word} place={place} width={width} clock={clock} />
      ))}
      <Reaching layer="fingers" width={width} clock={clock} />
      <Still layer="brace" zIndex={9} />
      {expression && moving && <Bubble icon={expression} clock={clock} />}
    </View>
  )
}

type LimbProps = { layer: FoxLayerName; zIndex: number }

const Still = ({ layer, zIndex }: LimbProps) => (
  <View className="absolute inset-0" style={{ zIndex }}>
    <FoxLayer layer={layer} />
  </View>
)

function Turning(props: LimbProps & Timed & { pivot: string; turns: number[] }) {
  const { layer, zIndex, pivot, turns, clock } = props
  const turn = useAnimatedStyle(() => ({
    transform: [{ rotate: `${interpolate(clock.get() % 1, POSE_MOMENTS, turns)}deg` }],
  }))
  return (
    <Animated.View style={[StyleSheet.absoluteFill, { zIndex, transformOrigin: pivot }, turn]}>
      <FoxLayer layer={layer} />
    </Animated.View>
  )
}

/** Laid flat, stretched and turned about the shoulder, so that the hand stays on its card. */
function Reaching({ layer, width, clock }: Timed & { layer: 'arm' | 'fingers'; width: number }) {
  const reach = useAnimatedStyle(() => {
    const moment = clock.get() % 1
    const fingersLevel = moment >= TUCK.from && moment < TUCK.handBack ? 4 : 8
    return {
      zIndex: layer === 'arm' ? 2 : fingersLevel,
      transform: [
        { rotate: `${handAt(moment, 'armAngle')}rad` },
        { scaleX: handAt(moment, 'armScale') },
        { rotate: `${-DRAWN_ARM_ANGLE}rad` },
      ],
    }
  })
  const transformOrigin = [SHOULDER.x * width, SHOULDER.y * width, 0]
  return (
    <Animated.View style={[StyleSheet.absoluteFill, { transformOrigin }, reach]}>
      <FoxLayer layer={layer} />
    </Animated.View>
  )
}

/** `place` is its slot before the first cycle. Each cycle moves it one slot forward. */
function WordCard(props: Timed & { word: string; place: number; width: number }) {
  const { word, place, width, clock } = props
  const pose = useAnimatedStyle(() => {
    const moment = clock.get() % 1
    const slots = CARD_SLOTS.length
    const slot = (place + slots - (Math.floor(clock.get()) % slots)) % slots
    const isHeld = slot === 0
    const right = isHeld
      ? handAt(moment, 'right')
      : interpolate(
          moment,
          [TUCK.from, TUCK.to],
          [CARD_SLOTS[slot]!, CARD_SLOTS[slot - 1]!],
          'clamp',
        )
    return {
      zIndex: isHeld && moment >= TUCK.from ? 3 : 7 - slot,
      transform: [
        { translateX: (right - CARD.width) * width },
        { rotate: `${isHeld ? handAt(moment, 'tilt') : CARD.tilt}deg` },
      ],
    }
  })
  const box = {
    top: (CARD.bottom - CARD.height) * width,
    width: CARD.width * width,
    height: CARD.height * width,
  }
  return (
    <Animated.View style={[styles.card, box, pose]}>
      <View className="flex-1 justify-center rounded-tag border border-rule bg-learning-soft px-0.5">
        <Text
          typography="caption"
          weight="bold"
          language="ja"
          numberOfLines={CARD_LINES}
          adjustsFontSizeToFit
          className="text-center"
          style={fittingSize(word, box.width - 2 * CARD_INSET)}
        >
          {word}
        </Text>
      </View>
    </Animated.View>
  )
}

/** Browsers don't shrink a text to fit, they cut it. Kana and kanji are as wide as their size. */
function fittingSize(word: string, room: number) {
  const fontSize = Math.floor(room / Math.ceil(word.length / CARD_LINES))
  return fontSize < CARD_FONT_SIZE ? { fontSize, lineHeight: fontSize * 1.4 } : undefined
}

function Bubble({ icon, clock }: Timed & { icon: 'status.help' | 'course.hint' }) {
  const appear = useAnimatedStyle(() => ({
    opacity: interpolate(clock.get() % 1, [0.32, 0.45, 0.57, 0.7], [0, 1, 1, 0], 'clamp'),
  }))
  return (
    <Animated.View style={[styles.bubble, appear]}>
      <View className="size-5 items-center justify-center rounded-full bg-canvas">
        <BrandIcon name={icon} size={expressionIcon} className="text-learning" />
      </View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  card: { position: 'absolute', left: 0, transformOrigin: '100% 100%' },
  bubble: { position: 'absolute', left: '30%', top: '16%', zIndex: 10 },
})
