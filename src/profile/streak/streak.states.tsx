import { useState } from 'react'
import { View } from 'react-native'
import { projectStreakCelebration } from '@/learning/streak/projectStreakCelebration'
import { AppButton } from '@/ui/AppButton'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { sampleStreak } from '../profile.fixture'
import { LockedStreakCard, StreakCard } from './StreakCard'
import { StreakDetail, type StreakDetailProps } from './StreakDetail'
import { StreakFeedback } from './StreakFeedback'

const nothing = () => {}

const page = (props: Pick<StreakDetailProps, 'data' | 'error'>) => () => (
  <View className="-mx-page">
    <StreakDetail {...props} onBack={nothing} onRetry={nothing} />
  </View>
)

export const streakDetailStates: ComponentStates = {
  name: 'StreakDetail',
  states: {
    'a run from the month before': page({ data: sampleStreak(12), error: false }),
    'no run': page({ data: sampleStreak(0), error: false }),
    failed: page({ data: null, error: true }),
    loading: page({ data: null, error: false }),
  },
}

const actions = { onPress: nothing, onRetry: nothing }

export const streakCardStates: ComponentStates = {
  name: 'StreakCard',
  states: {
    'three days': () => <StreakCard data={sampleStreak(3)} error={false} {...actions} />,
    loading: () => <StreakCard data={null} error={false} {...actions} />,
    failed: () => <StreakCard data={null} error {...actions} />,
    'for a guest': () => <LockedStreakCard onSignIn={nothing} />,
  },
}

function Celebration({ day, onReview }: { day: number; onReview?: () => void }) {
  const [data, setData] = useState<ReturnType<typeof projectStreakCelebration>>(null)
  return (
    <>
      <AppButton
        variant="secondary"
        onPress={() => setData(projectStreakCelebration(sampleStreak(day)))}
      >
        {`Day ${day}`}
      </AppButton>
      <StreakFeedback
        data={data}
        visible
        reviewAvailable
        onReview={onReview}
        onClose={() => setData(null)}
      />
    </>
  )
}

export const streakFeedbackStates: ComponentStates = {
  name: 'StreakFeedback',
  states: {
    'the first day, with a review': () => <Celebration day={1} onReview={nothing} />,
    'a month': () => <Celebration day={30} />,
  },
}
