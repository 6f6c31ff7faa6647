import { useMemo } from 'react'
import { translateKnown, useInterfaceLanguage } from '@/i18n/translator'
import { useLearningStreak } from '@/learning/app/AuxiliaryData'
import { useAccountVisible } from '@/learning/app/LearningNavigation'
import { useLearningSetup } from '@/learning/app/LearningSetup'
import type { GrowthBook } from '@/learning/growth/LearningGrowthSnapshot'
import { useLearningGrowth } from '@/learning/growth/useLearningGrowth'
import { useProfileStudyTime } from '@/learning/progress/useProfileStudyTime'
import type { CountedBook } from '@/learning/study/reads/studySummary'
import { useStudySummary } from '@/learning/study/reads/useStudySummary'
import { signInKit } from '@/platform/sign-in-kit'
import type { MyLearningProps } from './MyLearning'
import { useProfileClips } from './saved/useProfileClips'
import { useProfileRefresh } from './useProfileRefresh'

type MyLearningData = Omit<MyLearningProps, 'onSettings' | 'onStreak' | 'onOpenClip'>

/** What the account tab shows of the signed-in learner. Nothing is read while it is out of view. */
export function useMyLearning(): MyLearningData {
  const active = useAccountVisible()
  const { session, learning } = useLearningSetup()
  const { user } = signInKit.useSignInKit()
  const [userId, spaceId] = [session?.user.id, learning?.scopeId ?? null]
  useProfileRefresh(active)

  const summary = useStudySummary(spaceId, active).data
  const growth = useLearningGrowth(userId, spaceId, useGrowthBooks(summary?.books), active)
  const studyTime = useProfileStudyTime(userId, spaceId, active)
  const streak = useLearningStreak().data
  return {
    active,
    name: user?.firstName || (session?.user.email?.split('@')[0] ?? ''),
    avatarUrl: user?.imageUrl,
    studyTime: studyTime.data,
    growth: growth.data,
    studyTimeError: studyTime.error || growth.error,
    onRefreshStudyTime() {
      studyTime.retry()
      growth.retry()
    },
    mastered: growth.data?.memory.mastered ?? summary?.space.mastered ?? null,
    masteredToday: growth.data?.masteredToday ?? summary?.masteredToday ?? null,
    streakCount: streak?.current ?? null,
    streak,
    ...useProfileClips(spaceId, active),
  }
}

/** A title that the learner has typed stays as it is, even when it happens to be one of our texts. */
function useGrowthBooks(books?: readonly CountedBook[]): GrowthBook[] {
  const language = useInterfaceLanguage()
  return useMemo(
    () =>
      (books ?? []).map(({ id, title, personal, mastered, learning, total, percent }) => ({
        id,
        title: personal ? title : translateKnown(title, language),
        mastered,
        learning,
        total,
        percent,
      })),
    [books, language],
  )
}
