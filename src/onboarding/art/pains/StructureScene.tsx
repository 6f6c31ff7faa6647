/*
 * Draws a course as a winding track with four stops that are reached one by one. `Walk` reads the
 * phase and turns it into the index of the newest stop. `CoursePath` is memoized on that index, so
 * the drawing is redone when a stop is reached and not on every frame.
 */
import { memo } from 'react'
import { View } from 'react-native'
import Svg, { Circle, Path } from 'react-native-svg'
import { pickCopy } from '@/onboarding/answers/copy'
import { KanaFox } from '@/onboarding/art/artwork'
import { usePhaseStep } from '@/onboarding/art/Pulse'
import { line, usePalette } from '@/onboarding/shared/drawing'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'

/** `walked` is the length of the track up to a little beyond the stop. */
const STOPS = [
  { x: 18, y: 32, walked: 16, en: 'Kana', zh: '假名' },
  { x: 78, y: 15, walked: 79, en: 'Basics', zh: '基础' },
  { x: 140, y: 27, walked: 142, en: 'Clip 1', zh: '原片' },
  { x: 202, y: 14, walked: 200, en: 'Flow', zh: '畅刷' },
]
/**
 * Runs through the four points of `STOPS` in order, and the `walked` lengths are measured along
 * it. A change to the curve has to be carried over to both.
 */
const TRACK = 'M18 32 C48 32 48 15 78 15 S110 27 140 27 S172 14 202 14'

export function StructureScene({ locale }: { locale: string }) {
  return (
    <>
      <KanaFox style={{ width: 58, height: 58 }} />
      <Walk locale={locale} />
    </>
  )
}

/**
 * With four stops, phase 0.6 gives index 2, so the first three count as reached.
 */
const Walk = ({ locale }: { locale: string }) => (
  <CoursePath locale={locale} newest={usePhaseStep(STOPS.length)} />
)

const CoursePath = memo(function CoursePath({
  locale,
  newest,
}: {
  locale: string
  newest: number
}) {
  const color = usePalette()
  const ahead = { r: 5.5, fill: color('canvas'), stroke: color('rule') }
  // The last stop has its own colour to mark the end of the course. The outline in the card's
  // colour sets a reached stop off from the track.
  const reached = (index: number) => ({
    r: 7.5,
    fill: color(index === STOPS.length - 1 ? 'success' : 'action'),
    stroke: color('canvas'),
  })
  // The dash colours the first `walked` units of the track, 79 when `newest` is 1, and the gap of
  // 400 is longer than the track, so no second dash appears. The row of names is wider than the
  // drawing by its negative margins. That brings the centres of its four equal columns close to
  // the stops, at about 17, 76, 134 and 193 when the drawing is 210 wide.
  return (
    // As wide as the drawing at most, or the names would part from their stops.
    <View className="flex-1 items-center">
      <View className="w-full max-w-52.5">
        <Svg viewBox="0 0 220 44" width="100%" height={42}>
          <Path d={TRACK} {...line(color('rule'), 5)} />
          <Path
            d={TRACK}
            {...line(color('action'), 5)}
            strokeDasharray={`${STOPS[newest]?.walked} 400`}
          />
          {STOPS.map(({ x, y }, index) => (
            <Circle
              key={x}
              cx={x}
              cy={y}
              strokeWidth={2.5}
              {...(index <= newest ? reached(index) : ahead)}
            />
          ))}
        </Svg>
        <View className="-mx-3 flex-row">
          {STOPS.map(({ en, zh }, index) => (
            <Text
              key={en}
              typography="micro"
              weight={index <= newest ? 'bold' : 'medium'}
              className={cn('flex-1 text-center', index > newest && 'text-ink-tertiary')}
            >
              {pickCopy(locale, en, zh)}
            </Text>
          ))}
        </View>
      </View>
    </View>
  )
})
