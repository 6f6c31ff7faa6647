/*
 * Acts out an exam within one period of the surrounding `Pulse`: three answers are filled in from
 * top to bottom, a stamp lands, and the sheet starts again. The pill, the grid and the stamp each
 * read the phase for themselves. That keeps the sheet and the fox from being drawn again on every
 * frame.
 */
import { View } from 'react-native'
import Svg, { Circle } from 'react-native-svg'
import { clamp01, easeOutCubic } from '@/lib/interpolation'
import { usePhase, usePhaseStep } from '@/onboarding/art/Pulse'
import { usePalette } from '@/onboarding/shared/drawing'
import { OnboardingFox } from '@/onboarding/fox/OnboardingFox'
import { Text } from '@/ui/Text'

/**
 * The levels share the period equally, 0.2 each. Phase 0.5 gives step 2, which is N3.
 */
const LEVELS = ['N5', 'N4', 'N3', 'N2', 'N1']
/**
 * The centres lie at 12 + 19 times the column, so at 12, 31, 50 and 69 in a drawing 80 wide.
 */
const COLUMNS = [0, 1, 2, 3]
/** Each with its right column, and the phase from which that is filled in. */
const ROWS = [
  { y: 8, answer: 1, from: 0 },
  { y: 23, answer: 2, from: 0.22 },
  { y: 38, answer: 0, from: 0.44 },
]
/**
 * Both are shares of the period. The stamp starts after the last answer, which is filled in at
 * 0.44, and is down by 0.76, so it rests for about a quarter of the period before everything
 * starts again.
 */
const STAMPING = { from: 0.62, length: 0.14 }
const PASSED = '合格'

export function ExamScene({ reactKey }: { reactKey: number }) {
  return (
    <>
      <View
        className="absolute top-1 right-1 gap-1.5 rounded-thumb border-[0.5px] border-rule bg-canvas px-2.5 pt-2 shadow-card"
        style={{ width: 98, height: 96, transform: [{ rotate: '2.5deg' }] }}
      >
        <View className="flex-row items-center justify-between">
          <Text typography="caption" weight="bold" style={{ fontSize: 11, letterSpacing: 0.4 }}>
            JLPT
          </Text>
          <LevelPill />
        </View>
        <AnswerGrid />
        <Stamp />
      </View>
      <View className="absolute -bottom-1 -left-2">
        <OnboardingFox mood="scholar" size={78} reactKey={reactKey} />
      </View>
    </>
  )
}

/**
 * The fixed width keeps the pill from changing size as the levels change.
 */
function LevelPill() {
  return (
    <View className="w-7 items-center rounded-full bg-action">
      <Text
        typography="micro"
        weight="bold"
        className="text-action-foreground"
        style={{ fontSize: 10 }}
      >
        {LEVELS[usePhaseStep(LEVELS.length)]}
      </Text>
    </View>
  )
}

function AnswerGrid() {
  const color = usePalette()
  const phase = usePhase()
  const filled = { fill: color('action'), stroke: color('action') }
  const empty = { fill: color('canvas'), stroke: color('rule') }
  // The right circle of a row stays filled from its `from` until the phase wraps. At 0.3 the first
  // two rows are filled and the third is still empty. At the still phase of 0.2 only the first one
  // is.
  return (
    <Svg viewBox="0 0 80 46" width={78} height={44}>
      {ROWS.flatMap(({ y, answer, from }) =>
        COLUMNS.map((column) => (
          <Circle
            key={`${y} ${column}`}
            cx={12 + 19 * column}
            cy={y}
            r={5}
            strokeWidth={1.6}
            {...(column === answer && phase >= from ? filled : empty)}
          />
        )),
      )}
    </Svg>
  )
}

function Stamp() {
  // Runs from 0 to 1 while the stamp comes down, and is held at those ends before and after. At
  // phase 0.69 it is 0.5.
  const landed = clamp01((usePhase() - STAMPING.from) / STAMPING.length)
  // The factor 2.2 makes the stamp opaque before it has landed, and `Math.min` caps it at 1.
  // Halfway down, the opacity is already 1 and the scale has eased from 1.24 to about 1.03.
  return (
    <View
      className="absolute right-0.5 bottom-0.5 size-8.5 items-center justify-center rounded-full border-2 border-action bg-canvas shadow-card"
      style={{
        opacity: Math.min(1, 2.2 * landed),
        transform: [{ rotate: '-12deg' }, { scale: 1.24 - 0.24 * easeOutCubic(landed) }],
      }}
    >
      <Text typography="micro" weight="bold" language="ja" className="text-action">
        {PASSED}
      </Text>
    </View>
  )
}
