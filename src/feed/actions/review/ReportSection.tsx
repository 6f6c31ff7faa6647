import { useRef, useState } from 'react'
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { persistClipQualityReport } from '@/learning/reports/persistClipQualityReport'
import { CLIP_QUALITY_REASONS } from '@/lib/actions/clipQualityReasons'
import type { ClipQualityReason } from '@/lib/actions/clipQualityReasons'
import { LONGEST_NOTE } from '@/lib/actions/reportActions'
import { LocalizedError, errorMessage } from '@/lib/errors/errorMessage'
import { useUnfinished } from '@/lib/session/sessionMemory'
import { Input } from '@/ui/Input'
import { FieldError } from '@/ui/notices/notices'
import { Text } from '@/ui/Text'
import { usePresentNotice } from '@/ui/toasts/statusToasts'
import { ClipActionSheetRow } from '../sheet/ClipActionSheetRow'
import { CLIP_REPORT_REASON_LABELS } from './reportReasons'

const THANKS_MS = 3000

type ReportSectionProps = { spaceId: string; clipId: string; onReported: () => void }

/** Folded at first. A reason from the list is sent with one press. */
export function ReportSection(props: ReportSectionProps) {
  const [note, setNote] = useUnfinished(`report:${props.clipId}`, () => '')
  const [expanded, setExpanded] = useState(note !== '')
  const { submitting, error, submitReport } = useReport(props)
  if (!expanded) {
    return <ClipActionSheetRow label={t('内容有问题')} onPress={() => setExpanded(true)} />
  }
  const row = { chevron: false, disabled: submitting }
  return (
    <>
      {CLIP_QUALITY_REASONS.filter((reason) => reason !== 'other').map((reason) => (
        <ClipActionSheetRow
          key={reason}
          {...row}
          label={t(CLIP_REPORT_REASON_LABELS[reason])}
          onPress={() => submitReport(reason)}
        />
      ))}
      <View className="gap-2 px-4 pt-3.5">
        <Text typography="body">{t(CLIP_REPORT_REASON_LABELS.other)}</Text>
        <Input
          aria-label={t('补充说明')}
          placeholder={t('补充说明')}
          maxLength={LONGEST_NOTE}
          value={note}
          onChangeText={setNote}
        />
      </View>
      <ClipActionSheetRow
        {...row}
        label={t('提交报告')}
        onPress={() => submitReport('other', note)}
      />
      {error && <FieldError className="px-4 py-2">{error}</FieldError>}
    </>
  )
}

function useReport({ spaceId, clipId, onReported }: ReportSectionProps) {
  const [submitting, setSubmitting] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const inFlight = useRef(false)
  const present = usePresentNotice()

  async function submitReport(reason: ClipQualityReason, note?: string): Promise<void> {
    if (inFlight.current) return
    inFlight.current = true
    setSubmitting(true)
    setError(null)
    try {
      const queued = await persistClipQualityReport(spaceId, clipId, reason, note)
      if (!queued) throw new LocalizedError('操作失败，请稍后重试。')
      present({ label: t('谢谢反馈，这个视频已移除'), duration: THANKS_MS })
      onReported()
    } catch (failure) {
      setError(errorMessage(failure, '反馈提交失败，请重试。'))
    } finally {
      inFlight.current = false
      setSubmitting(false)
    }
  }
  return { submitting, error, submitReport }
}
