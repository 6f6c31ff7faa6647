import type { KanaGroupId } from '@/course/syllabary/hiraganaTable'
import type { KanaChartCell, KanaChartGroup } from '@/course/syllabary/kanaChartGroups'
import type { KanaStrokeDrawing } from '@/course/syllabary/kanaStrokeImage'
import type { KanaPreferences } from './kanaPreferences'

/** What the stroke dialog shows. */
export type KanaStrokeDetail = {
  cell: KanaChartCell
  /** The cell's hiragana or its katakana. */
  character: string
  image?: KanaStrokeDrawing
  /** How often the learner has asked to see it again. */
  replay: number
}

export type KanaChartProps = {
  groups: readonly KanaChartGroup[]
  tab: KanaGroupId
  preferences: KanaPreferences
  /** The preferences have been read. */
  ready: boolean
  loading: boolean
  errorKind: 'preferences' | 'audio'
  error?: string | null
  detail: KanaStrokeDetail | null
  onRetry: () => void
  onTab: (tab: KanaGroupId) => void
  onKatakana: (shown: boolean) => void
  onCell: (cell: KanaChartCell) => void
  onReplayAudio: () => void
  onSwitchStroke: () => void
  onReplayStroke: () => void
  onCloseDetail: () => void
  onClose: () => void
}
