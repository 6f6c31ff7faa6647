/*
 * Gathers everything the guide page needs from a section, its sessions and a release. The unfolded
 * nodes decide which lessons are queried, each query result becomes a lesson state, and those
 * states fill both the samples and the nodes. Playback is separate and keeps one active key for
 * the whole page; folding a node is where the two meet, as it stops the sound.
 */
import { useQueries } from '@tanstack/react-query'
import { useState } from 'react'
import type { PathNode, PathSection } from '@/course/model/courseDirectory'
import { pathSessions, type SessionsByNodeId } from '@/course/model/courseOutline'
import { releaseLesson, type CourseRelease } from '@/course/model/courseRelease'
import { useSpeechPlayer } from '@/media/speech/useSpeechPlayer'
import { chapterTaskTitle } from '../model/chapterTaskTitle'
import type { ChapterGuideProps, GuideLesson, GuideLessonState } from './ChapterGuideProps'
import { chapterGuideLessonQuery } from './chapterGuideLessonQuery'

export type ChapterGuideRequest = Pick<
  ChapterGuideProps,
  'artwork' | 'initialNodeId' | 'onClose'
> & {
  section: PathSection
  sessionsByNodeId: SessionsByNodeId
  release: CourseRelease | null
  /** Nobody is signed in, so nothing is asked for. */
  accountRequired: boolean
}

export function useChapterGuide(request: ChapterGuideRequest): ChapterGuideProps {
  const { section, sessionsByNodeId, artwork, initialNodeId, onClose } = request
  // `initialNodeId` is read on the first render only; a later change doesn't unfold another node.
  const [expanded, setExpanded] = useState(initialNodeId ? [initialNodeId] : [])
  const isExpanded = ({ id }: PathNode) => expanded.includes(id)
  const lessonIds = (node: PathNode) =>
    pathSessions(node, sessionsByNodeId).map(({ lessonId }) => lessonId)
  const practice = section.nodes.filter(({ kind }) => kind === 'practice')
  // The first lesson of each practice node, each id once: nodes with lessons a b, a, and c give a
  // and c.
  const sampleIds = [...new Set(practice.flatMap((node) => lessonIds(node).slice(0, 1)))]
  // Lessons in folded nodes aren't asked for unless they are samples, so opening the guide doesn't
  // load the whole chapter.
  const shownIds = [...sampleIds, ...section.nodes.filter(isExpanded).flatMap(lessonIds)]
  const { lessonOf, onRetryLesson } = useGuideLessons(shownIds, request)
  const { stop, ...playback } = usePhrasePlayback()

  return {
    ...playback,
    title: chapterTaskTitle(section),
    eyebrow: section.title,
    artwork,
    initialNodeId,
    samples: sampleIds.map(lessonOf),
    nodes: section.nodes.map((node) => ({
      id: node.id,
      title: node.title,
      expanded: isExpanded(node),
      lessons: lessonIds(node).map(lessonOf),
    })),
    onToggle(nodeId) {
      // Unfolding returns early and lets the sound go on. Folding stops it wherever it was
      // started, even among the key phrases.
      if (!expanded.includes(nodeId)) return setExpanded([...expanded, nodeId])
      stop()
      setExpanded(expanded.filter((id) => id !== nodeId))
    },
    onRetryLesson,
    onClose,
  }
}

/** One query for each lesson on show, so that each fails and is retried alone. */
function useGuideLessons(
  shownIds: readonly string[],
  { release, accountRequired }: ChapterGuideRequest,
) {
  const published = (id: string) => (release ? releaseLesson(release, id) : undefined)
  // Samples and unfolded nodes can name the same lesson, so ids are made unique before the queries
  // are built. Unpublished ones drop out, as they have no descriptor to load.
  const queried = accountRequired ? [] : [...new Set(shownIds)].flatMap((id) => published(id) ?? [])
  const results = useQueries({ queries: queried.map(chapterGuideLessonQuery) })
  // Relies on `useQueries` giving results in the order of its queries. A lesson that wasn't
  // queried is found at -1, which reads as undefined.
  const resultOf = (lessonId: string) => results[queried.findIndex(({ id }) => id === lessonId)]

  function stateOf(id: string): GuideLessonState {
    // The order matters: a guest sees an unpublished lesson as pending and not as a reason to sign
    // in. Without a release, every lesson is pending.
    if (!published(id)) return { kind: 'pending' }
    if (accountRequired) return { kind: 'signIn' }
    const result = resultOf(id)
    // Checked before the data, so a refused refetch hides content that is still in the cache.
    if (result?.isError) return { kind: 'error' }
    // What an earlier opening left in the cache was allowed then, and may not be now.
    return result?.isFetchedAfterMount && result.data
      ? { kind: 'ready', ...result.data }
      : { kind: 'loading' }
  }

  return {
    lessonOf: (id: string): GuideLesson => ({ id, state: stateOf(id) }),
    // Does nothing for a lesson that has no query.
    onRetryLesson: (id: string) => void resultOf(id)?.refetch(),
  }
}

function usePhrasePlayback() {
  const { play, stop, playing, loading, error } = useSpeechPlayer()
  const [activeKey, setActiveKey] = useState<string>()
  const onPlay: ChapterGuideProps['onPlay'] = (key, { speech }) => {
    if (!speech) return
    // A second press on the same place stops it, also while it loads. If the sound has already
    // ended, the press plays it again.
    if (key === activeKey && (playing || loading)) return stop()
    setActiveKey(key)
    play('text' in speech ? { ...speech, bypassBackoff: true } : speech)
  }
  // `activeKey` stays set after the sound ends, so it is passed on only while the player is
  // playing or loading.
  return {
    playingKey: playing ? activeKey : undefined,
    loadingKey: loading ? activeKey : undefined,
    audioError: Boolean(error),
    onPlay,
    stop,
  }
}
