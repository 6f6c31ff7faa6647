import { useState } from 'react'
import { t } from '@/i18n/translator'
import type { ClipQualityReason } from '@/lib/actions/clipQualityReasons'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import { decodePublicUuid } from '@/lib/replica/decodePublicUuid'
import { ClipActionSheetRow } from '../sheet/ClipActionSheetRow'
import { ManagerReview } from './ManagerReview'
import { useClipReview } from './useClipReview'

type ManagerToolsProps = { clipId: string; isOpen: boolean; onEditWindow?: () => void }

export function ManagerTools({ clipId, isOpen, onEditWindow }: ManagerToolsProps) {
  const clip = decodePublicUuid(clipId, 'clp_')
  const { review, error, checking, busy, retry, revise } = useClipReview(clip, isOpen)
  const [choosingReason, setChoosingReason] = useState(false)
  const submitVerdict = (qualified: boolean, reason?: ClipQualityReason) => {
    if (!review || busy) return
    revise(qualified, reason).then(
      () => setChoosingReason(false),
      () => {}, // shown as the review's error
    )
  }
  return (
    <>
      {onEditWindow && (
        <ClipActionSheetRow
          label={t('调整播放窗')}
          disabled={!review || busy}
          onPress={onEditWindow}
        />
      )}
      <ManagerReview
        review={review}
        error={optionalErrorMessage(error, '操作失败，请稍后重试。')}
        checking={checking}
        busy={busy}
        choosingReason={choosingReason}
        onChooseReason={() => setChoosingReason(true)}
        onRelease={() => submitVerdict(true)}
        onRevoke={(reason) => submitVerdict(false, reason)}
        onRetry={retry}
      />
    </>
  )
}
