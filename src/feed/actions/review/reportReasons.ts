import type { SourceText } from '@/i18n/translator'
import type { ClipQualityReason } from '@/lib/actions/clipQualityReasons'

export const CLIP_REPORT_REASON_LABELS: Readonly<Record<ClipQualityReason, SourceText>> = {
  boundary_cut: '开头或结尾截断',
  extra_content: '多出无关内容',
  subtitle: '字幕错误',
  unclear: '听不清',
  picture: '画面问题',
  accent: '口音过重',
  other: '其他',
}
