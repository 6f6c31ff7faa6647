import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type { ClipReview } from '@/learning/reports/ClipReview'
import { CLIP_QUALITY_REASONS, isClipQualityReason } from '@/lib/actions/clipQualityReasons'
import type { ClipQualityReason } from '@/lib/actions/clipQualityReasons'
import { FieldError } from '@/ui/notices/notices'
import { Text } from '@/ui/Text'
import { ClipActionSheetRow } from '../sheet/ClipActionSheetRow'
import { CLIP_REPORT_REASON_LABELS } from './reportReasons'

type ManagerReviewProps = {
  review: ClipReview | undefined
  error: string | null
  checking: boolean
  busy: boolean
  choosingReason: boolean
  onChooseReason: () => void
  onRelease: () => void
  onRevoke: (reason: ClipQualityReason) => void
  onRetry: () => void
}

/** What learners have reported of the clip, and the verdict that can be given. */
export function ManagerReview(props: ManagerReviewProps) {
  useTranslation()
  const { review, error, checking } = props
  const count = review?.openReporterCount ?? 0
  return (
    <>
      <View className="gap-1 px-4 pb-1 pt-3.5">
        <Text role="heading" aria-level={2} typography="body">
          {t('待处理反馈')}
        </Text>
        {(checking || review) && (
          <Text typography="detail" className="text-ink-tertiary">
            {checking
              ? t('加载中…')
              : count > 0
                ? t('{{count}} 个账号报告了这条 Clip', { count })
                : t('尚无待处理反馈')}
          </Text>
        )}
        {review?.reasons.map((entry) => (
          <Text key={entry.reason} typography="detail" className="text-ink-secondary">
            {reportLine(entry)}
          </Text>
        ))}
        {error && <FieldError>{error}</FieldError>}
      </View>
      <Verdicts {...props} />
    </>
  )
}

function reportLine({ reason, count, latestNote }: ClipReview['reasons'][number]): string {
  const label = isClipQualityReason(reason) ? t(CLIP_REPORT_REASON_LABELS[reason]) : reason
  const line = t('{{reason}} {{count}} 条', { reason: label, count })
  return latestNote ? `${line} ${latestNote}` : line
}

function Verdicts(props: ManagerReviewProps) {
  const { review, busy: disabled } = props
  if (!review) {
    if (props.checking || !props.error) return null
    return <ClipActionSheetRow label={t('重试')} onPress={props.onRetry} />
  }
  if (!review.qualified) {
    return (
      <ClipActionSheetRow
        label={t('放行这条 Clip')}
        chevron={false}
        disabled={disabled}
        onPress={props.onRelease}
      />
    )
  }
  if (!props.choosingReason) {
    return (
      <ClipActionSheetRow
        label={t('撤销这条 Clip')}
        destructive
        disabled={disabled}
        onPress={props.onChooseReason}
      />
    )
  }
  return CLIP_QUALITY_REASONS.map((reason) => (
    <ClipActionSheetRow
      key={reason}
      label={t(CLIP_REPORT_REASON_LABELS[reason])}
      destructive
      chevron={false}
      disabled={disabled}
      onPress={() => props.onRevoke(reason)}
    />
  ))
}
