import { useLearningStreak } from '@/learning/app/AuxiliaryData'
import { StreakDetail } from '@/profile/streak/StreakDetail'
import { learnerRoute } from './learnerRoute'

export const StreakRoute = learnerRoute(function Streak({ back }) {
  const { data, error, retry } = useLearningStreak()
  return <StreakDetail data={data} error={error} onRetry={retry} onBack={back} />
})
