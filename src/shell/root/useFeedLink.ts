import { useLocalSearchParams, useNavigation } from 'expo-router'
import { useLayoutEffect, useRef } from 'react'
import { useReadyLearningApp } from '@/learning/app/LearningSetup'
import { useLearningActions } from '@/learning/app/LearningFlow'

/** Opens the clip that the root route was asked for, once, as soon as there is somebody to learn. */
export function useFeedLink(): void {
  const { clip } = useLocalSearchParams<{ clip?: string | string[] }>()
  const navigation = useNavigation<{ setParams: (params: { clip?: string }) => void }>()
  const spaceId = useReadyLearningApp()?.learning.scopeId
  const { openFeed } = useLearningActions()
  const handled = useRef<string>(undefined)

  useLayoutEffect(() => {
    if (!clip) {
      handled.current = undefined // the same link may be followed again later
      return
    }
    if (!spaceId || typeof clip !== 'string' || clip === handled.current) return
    handled.current = clip
    void openFeed(clip)
    // `router.setParams` does nothing during the very first drawing.
    navigation.setParams({ clip: undefined })
  }, [clip, spaceId, openFeed, navigation])
}
