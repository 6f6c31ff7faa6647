import type { ChapterGuideContent, ChapterGuideTarget } from './chapterGuideContent'

/** "pending" is a lesson that isn't published yet. */
export type GuideLessonState =
  ({ kind: 'ready' } & ChapterGuideContent) | { kind: 'loading' | 'error' | 'pending' | 'signIn' }

export type GuideLesson = { id: string; state: GuideLessonState }
export type GuideNode = {
  id: string
  title: string
  expanded: boolean
  lessons: readonly GuideLesson[]
}

/** A phrase's key names its place on the page: the same phrase may stand in two. */
export type GuidePlayback = {
  playingKey?: string
  loadingKey?: string
  onPlay: (key: string, target: ChapterGuideTarget) => void
}

export type ChapterGuideProps = GuidePlayback & {
  title: string
  eyebrow: string
  artwork?: number
  /** The node to scroll to. */
  initialNodeId?: string
  /** The lessons that the key phrases are taken from. */
  samples: readonly GuideLesson[]
  nodes: readonly GuideNode[]
  audioError: boolean
  onToggle: (nodeId: string) => void
  onRetryLesson: (lessonId: string) => void
  onClose: () => void
}
