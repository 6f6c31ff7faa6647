import type { ReactNode } from 'react'
import { View } from 'react-native'
import { PageStack } from '@/platform/page-stack'
import type { PageStackProps, StackPage } from '@/platform/page-stack/contract'

export type StudyStackPage = StackPage & { footer?: ReactNode }

type StudyPageStackProps = {
  pages: readonly StudyStackPage[]
  transitioning: boolean
  onScreenEvent: PageStackProps['onEvent']
  onDismiss: PageStackProps['onDismiss']
}

export function StudyPageStack({
  pages,
  transitioning,
  onScreenEvent,
  onDismiss,
}: StudyPageStackProps) {
  const surfaces = pages.map((page) => ({
    ...page,
    content: <StudyPageSurface page={page} interactive={!transitioning && page === pages.at(-1)} />,
  }))
  return <PageStack name="study" pages={surfaces} onEvent={onScreenEvent} onDismiss={onDismiss} />
}

function StudyPageSurface({ page, interactive }: { page: StudyStackPage; interactive: boolean }) {
  return (
    <View className="flex-1 bg-canvas" style={{ pointerEvents: interactive ? 'auto' : 'none' }}>
      <View className="flex-1">{page.content}</View>
      {page.footer}
    </View>
  )
}
