import { useLocalSearchParams } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { useLearningActions } from '@/learning/app/LearningFlow'
import { useReadyLearningApp } from '@/learning/app/LearningSetup'
import { isFilled } from '@/lib/valueChecks'
import { LearningRouteBoundary, useBack } from './learnerRoute'

/** A link to a clip. It has no page: the clip opens in the feed, which closes this route. */
export function FeedClipRoute() {
  const { id } = useLocalSearchParams<{ id?: string | string[] }>()
  const spaceId = useReadyLearningApp()?.learning.scopeId
  if (!isFilled(id)) return <LearningRouteBoundary />
  return spaceId ? <ClipOpening key={spaceId} clipId={id} /> : <LearningRouteBoundary clipId={id} />
}

function ClipOpening({ clipId }: { clipId: string }) {
  const { openFeed } = useLearningActions()
  const open = useEffectEvent(openFeed)
  const back = useEffectEvent(useBack())
  useEffect(() => {
    let isCurrent = true
    // Not opened: the learner chose to stay in their lesson.
    void open(clipId).then((opened) => !opened && isCurrent && back())
    return () => {
      isCurrent = false
    }
  }, [clipId])
  return null
}
