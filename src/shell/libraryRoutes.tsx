import { Redirect, useLocalSearchParams } from 'expo-router'
import { useLearningActions } from '@/learning/app/LearningFlow'
import { isFilled } from '@/lib/valueChecks'
import { SavedClipListScreen, VocabularyListScreen } from '@/vocabulary/library/libraryListScreens'
import { ResourceOverview } from '@/vocabulary/library/ResourceOverview'
import { VocabularyDetailScreen } from '@/vocabulary/library/VocabularyDetailScreen'
import { learnerRoute } from './learnerRoute'

export const ResourcesRoute = learnerRoute(({ router, back }) => (
  <ResourceOverview
    onVocabulary={() => router.push('/vocabulary')}
    onClips={() => router.push('/clips')}
    onBack={back}
  />
))

export const VocabularyListRoute = learnerRoute(({ learning, router, back }) => (
  <VocabularyListScreen
    spaceId={learning.scopeId}
    onOpen={(id) => router.push({ pathname: '/vocabulary/[id]', params: { id } })}
    onBack={back}
  />
))

export const VocabularyDetailRoute = learnerRoute(function VocabularyDetail({ learning, back }) {
  const { id } = useLocalSearchParams()
  const { openFeed } = useLearningActions()
  if (!isFilled(id)) return <Redirect href="/vocabulary" />
  return (
    <VocabularyDetailScreen
      spaceId={learning.scopeId}
      identityId={id}
      onOpenClip={({ identityId, sourceClip }) => {
        if (sourceClip) void openFeed({ identityId, clipId: sourceClip.clip.clipId })
      }}
      onRemoved={back}
      onBack={back}
    />
  )
})

export const ClipListRoute = learnerRoute(function ClipList({ learning, back }) {
  const { openFeed } = useLearningActions()
  return (
    <SavedClipListScreen
      spaceId={learning.scopeId}
      onOpen={(clipId) => void openFeed(clipId)}
      onBack={back}
    />
  )
})
