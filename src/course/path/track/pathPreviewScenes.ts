import type { PathSection } from '@/course/model/courseDirectory'
import hiraganaPoster from '../../../../assets/mascot/path/path-preview-hiragana-fox-and-leaf-poster.webp'
import hiragana from '../../../../assets/mascot/path/path-preview-hiragana.riv'
import katakanaPoster from '../../../../assets/mascot/path/path-preview-katakana-poster.webp'
import katakanaStill from '../../../../assets/mascot/path/path-preview-katakana-still.webp'
import katakana from '../../../../assets/mascot/path/path-preview-katakana.riv'

export type PathPreviewScene = {
  source: number
  poster: number
  /** Shown before the scene has played, where that differs from how it ends. */
  still?: number
  /** A scene that has one plays once. Any other plays for as long as it may. */
  durationMs?: number
}

/** By unit id. */
export const PATH_PREVIEW_SCENES: Readonly<Record<string, PathPreviewScene>> = {
  'mivelo:alphabet:hiragana': { source: hiragana, poster: hiraganaPoster },
  'mivelo:alphabet:katakana': {
    source: katakana,
    poster: katakanaPoster,
    still: katakanaStill,
    durationMs: 1200,
  },
}

export const hasPathPreviewCompanion = (sectionId: string): boolean =>
  Object.hasOwn(PATH_PREVIEW_SCENES, sectionId)

/** On the solid track the third row swings furthest, which leaves room on its other side. */
export const companionRow = ({ id, nodes }: Pick<PathSection, 'id' | 'nodes'>) =>
  hasPathPreviewCompanion(id) ? Math.min(2, nodes.length - 1) : undefined
