import advanced from '../../../../assets/course-stages/advanced.png'
import basic from '../../../../assets/course-stages/basic.png'
import beginner from '../../../../assets/course-stages/beginner.png'
import intermediate1 from '../../../../assets/course-stages/intermediate-1.png'
import intermediate2 from '../../../../assets/course-stages/intermediate-2.png'
import { courseArtworkSources } from './courseArtworkSources.generated'

/** A node of one of these kinds shows its activity, whatever it is about. */
export const courseActivityArtworkIds: ReadonlyMap<string, string> = new Map([
  ['theory', 'practice-theory'],
  ['speaking', 'practice-speaking'],
  ['writing', 'practice-writing'],
  ['review', 'practice-review'],
])

export const courseArtworkSizes = { path: 56 } as const

const STAGE_ARTWORK: ReadonlyMap<string, number> = new Map([
  ['stage-beginner', beginner],
  ['stage-basic', basic],
  ['stage-intermediate-1', intermediate1],
  ['stage-intermediate-2', intermediate2],
  ['stage-advanced', advanced],
])

/** The first id that is given decides. One without a picture gets that of any lesson. */
export function courseSubject(lesson?: { artworkId?: string }, kind = '', fallbackId = ''): number {
  const id = courseActivityArtworkIds.get(kind) || lesson?.artworkId || fallbackId
  return courseArtworkSources.get(id) ?? courseArtworkSources.get('lesson')!
}

export const courseStageArtwork = (artworkId = ''): number | undefined =>
  STAGE_ARTWORK.get(artworkId)
