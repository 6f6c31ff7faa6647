import type { PathSection } from '@/course/model/courseDirectory'
import { chapterTaskTitle } from '../model/chapterTaskTitle'
import { sectionArtwork, type PathNodeStates } from '../model/pathNodeStates'

export type PathUnitSummary = {
  id: string
  title: string
  /** The chapter's own title, where it says something else than its task. */
  eyebrow: string
  artwork?: number
  done: number
  total: number
}

export function pathUnitSummary(section: PathSection, states: PathNodeStates): PathUnitSummary {
  const title = chapterTaskTitle(section)
  return {
    id: section.id,
    title,
    eyebrow: title === section.title ? '' : section.title,
    artwork: sectionArtwork(section, states),
    done: section.nodes.filter(({ id }) => states.get(id)?.status === 'done').length,
    total: section.nodes.length,
  }
}
