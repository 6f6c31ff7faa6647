/*
 * Draws the fox with a disc, a ring, shadows and sparks around it, and moves them by sampling a
 * pose from the time that has passed. The outer component takes the press and notes its time in a
 * ref; the inner one owns the clock and reads that ref in each frame. A change of mood, size,
 * replayNonce or reduced motion gives the inner one a new key, and so a new run. A change of
 * onScreen doesn't, so the run goes on from its own start.
 */
import { memo, useEffect, useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { ViewStyle } from 'react-native'
import Svg, { Circle, Path } from 'react-native-svg'
import { t, useTranslation } from '@/i18n/translator'
import { Image } from '@/platform/image'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { useReducedMotion } from '@/ui/useReducedMotion'
import calmFox from '../../../../assets/course-exit/bookmark-fox.png'
import curiousFox from '../../../../assets/mascot/oops-card.png'
import cheeringFox from '../../../../assets/recall/completion-fox.png'
import { COMPLETION_MASCOT_STAGE as STAGE } from './mascotStageLayout'
import type { MascotMood, SparkKind, SparkTone } from './mascotStageLayout'
import { mascotStageSizes } from './mascotStageSizes'
import type { MascotShadow } from './mascotStageSizes'
import { sampleCompletionMascotFrame } from './sampleCompletionMascotFrame'
import type { MascotTwinkle } from './sampleCompletionMascotFrame'

type CompletionMascotStageProps = {
  mood: MascotMood
  size?: number
  /** A new one plays the entrance again. */
  replayNonce?: number
  /** Off, it finishes its entrance and then holds its pose: each frame of it costs a render. */
  onScreen?: boolean
  onPress?: () => void
}

/**
 * The aura is the name of a theme colour and is looked up at render, so it follows the theme.
 */
const MOODS = {
  celebrate: { picture: cheeringFox, aura: 'known-soft' },
  milestone: { picture: cheeringFox, aura: 'known-soft' },
  calm: { picture: calmFox, aura: 'fill' },
  curious: { picture: curiousFox, aura: 'action-soft' },
} as const

/**
 * Real times since a tap are 0 or more, so a negative number can't be mistaken for one.
 */
const NOT_TAPPED = -1
/** Every entrance is over by then. */
const SETTLED_SECONDS = 2

/** The fox of the closing pages. It hops in, keeps breathing, and answers a tap. */
export function CompletionMascotStage(props: CompletionMascotStageProps) {
  useTranslation()
  const { mood, size = STAGE.defaultSize, replayNonce = 0, onScreen = true, onPress } = props
  const still = useReducedMotion({ assumed: false })
  // A ref, so a tap causes no render here. -Infinity lies before the start of any run, which makes
  // an untouched fox count as not tapped.
  const tappedAt = useRef(-Infinity)
  return (
    <Pressable
      testID={`completion-mascot-stage-${mood}`}
      role="button"
      aria-label={t('轻点狐狸互动')}
      onPress={() => {
        // Read from the same clock as the frames. A time from Date.now() couldn't be compared with
        // theirs.
        tappedAt.current = performance.now()
        onPress?.()
      }}
      className="rounded-full"
      style={{ width: size, height: size }}
    >
      <Layers
        key={[mood, size, replayNonce, still].join()}
        {...{ mood, size, still, onScreen, tappedAt }}
      />
    </Pressable>
  )
}

type LayersProps = {
  mood: MascotMood
  size: number
  still: boolean
  onScreen: boolean
  tappedAt: { current: number }
}

/** One run from the entrance on. Only this is drawn again for each frame. */
function Layers({ mood, size, still, onScreen, tappedAt }: LayersProps) {
  // Worked out once for each run. That is enough because mood and size are in the key: with other
  // values this component is mounted anew.
  const [sizes] = useState(() => mascotStageSizes(mood, size))
  // With reduced motion the first frame is the pose at 2 seconds, after the entrance, and the
  // effect below leaves it at that.
  const [frame, setFrame] = useState(() =>
    sampleCompletionMascotFrame(mood, size, still ? SETTLED_SECONDS : 0, NOT_TAPPED, still),
  )
  // Outlives the effect, which runs again when onScreen changes. With a start of its own, each
  // return to the page would play the entrance again.
  const startedAt = useRef<number>(undefined)
  useEffect(() => {
    if (still) return
    const start = (startedAt.current ??= performance.now())
    let request = requestAnimationFrame(function draw() {
      const now = performance.now()
      // A tap from before this run is passed over, or a change of mood would start with the answer
      // to an old tap. With a start at 5000, a tap at 6500 and now at 6800, the result is 0.3
      // seconds.
      const sinceTap = tappedAt.current >= start ? (now - tappedAt.current) / 1000 : NOT_TAPPED
      const elapsed = (now - start) / 1000
      setFrame(sampleCompletionMascotFrame(mood, size, elapsed, sinceTap))
      // Off screen at 1.2 seconds the loop goes on; the first frame at 2 seconds or later is its
      // last. When the page returns, the effect starts the loop again with the same start, so the
      // pose is the one for the full time passed.
      if (onScreen || elapsed < SETTLED_SECONDS) request = requestAnimationFrame(draw)
    })
    // draw writes each new request into the same variable, so this cancels the one that is
    // pending.
    return () => cancelAnimationFrame(request)
  }, [mood, size, still, onScreen, tappedAt])

  // Both colours are read on each render, even while the ring isn't drawn, since hooks can't be
  // called conditionally.
  const [auraColor, ringColor] = [useThemeColor(MOODS[mood].aura), useThemeColor('known')]
  const { artwork, anchorOffset, cardShadow } = sizes
  return (
    <View style={styles.layers}>
      <View
        style={[
          disc(sizes.aura, frame.auraScale),
          { backgroundColor: auraColor, opacity: frame.auraOpacity },
        ]}
      />
      {frame.ringOpacity > STAGE.sparkOpacityFloor && (
        <View
          style={[
            disc(sizes.ring, frame.ringScale),
            { borderWidth: 2, borderColor: ringColor, opacity: frame.ringOpacity },
          ]}
        />
      )}
      <Shadow {...sizes.groundShadow} opacity={frame.shadowOpacity} scaleX={frame.shadowScaleX} />
      {cardShadow && <Shadow {...cardShadow} opacity={STAGE.curiousCardShadow.baseAlpha} />}
      <View
        testID="completion-mascot-artwork-wrap"
        style={{
          width: artwork,
          height: artwork,
          opacity: frame.opacity,
          // It turns and stretches about its feet.
          transform: [
            { translateX: frame.translateX },
            { translateY: frame.translateY + anchorOffset },
            { rotate: `${frame.rotateDeg}deg` },
            { scaleX: frame.scaleX },
            { scaleY: frame.scaleY },
            { translateY: -anchorOffset },
          ],
        }}
      >
        <Fox mood={mood} />
      </View>
      {[...frame.sparks, ...frame.twinkles].map((spark) => (
        <Spark key={spark.id} {...spark} />
      ))}
    </View>
  )
}

/**
 * Layers renders for each frame, but the mood is the same throughout a run, so memo keeps the
 * picture out of that work.
 */
const Fox = memo(({ mood }: { mood: MascotMood }) => (
  <Image source={MOODS[mood].picture} fit="contain" style={StyleSheet.absoluteFill} />
))

/**
 * The size stays fixed and the transform does the growing, so a frame needs no new layout. Being
 * absolute, the disc is centred by its parent and takes no room from the fox.
 */
const disc = (diameter: number, scale: number): ViewStyle => ({
  position: 'absolute',
  width: diameter,
  height: diameter,
  borderRadius: diameter / 2,
  transform: [{ scale }],
})

/**
 * Offset and stretch go into the transform; what remains, opacity included, is used as style. The
 * card's shadow passes no scaleX and keeps its width.
 */
function Shadow(props: MascotShadow & { opacity: number; scaleX?: number }) {
  const { offset, scaleX = 1, ...box } = props
  const backgroundColor = useThemeColor('shadow-ink')
  const transform = [{ translateX: offset }, { scaleX }]
  return <View style={[styles.shadow, box, { backgroundColor, transform }]} />
}

/**
 * The position is counted from the middle of the stage, where the parent centres it. What moves is
 * on the outer View, so the glyph inside gets the same props from frame to frame and memo can skip
 * it. Without a kind it is a star.
 */
function Spark(spark: MascotTwinkle & { kind?: SparkKind }) {
  const { x, y, rotateDeg, scale, opacity, size, tone, kind = 'star' } = spark
  const transform = [{ translateX: x }, { translateY: y }, { rotate: `${rotateDeg}deg` }, { scale }]
  return (
    <View style={{ position: 'absolute', opacity, transform }}>
      <SparkGlyph kind={kind} size={size} tone={tone} />
    </View>
  )
}

/**
 * Four points, 10 units from the middle. The control points at 1.4 pull the sides inwards. The
 * viewBox reaches to 12, so the tips aren't cut off.
 */
const STAR = 'M 0 -10 Q 1.4 -1.4 10 0 Q 1.4 1.4 0 10 Q -1.4 1.4 -10 0 Q -1.4 -1.4 0 -10 Z'

const SparkGlyph = memo(function SparkGlyph(props: {
  kind: SparkKind
  size: number
  tone: SparkTone
}) {
  // A tone other than gold gets the known colour.
  const fill = useThemeColor(props.tone === 'gold' ? 'onboarding-gold' : 'known')
  return (
    <Svg width={props.size} height={props.size} viewBox="-12 -12 24 24">
      {props.kind === 'star' ? <Path d={STAR} fill={fill} /> : <Circle r={8} fill={fill} />}
    </Svg>
  )
})

/**
 * Without pointer events on the layers, a tap on the fox reaches the Pressable around them. The
 * radius of 50% turns a shadow that is wider than high into an ellipse.
 */
const styles = StyleSheet.create({
  layers: { flex: 1, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  shadow: { position: 'absolute', borderRadius: '50%' },
})
