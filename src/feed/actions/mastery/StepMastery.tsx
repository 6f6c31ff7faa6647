import { useEffect } from 'react'
import { setManualMastery } from '@/learning/study/commands/manualMastery'
import { LocalizedError, errorMessage } from '@/lib/errors/errorMessage'
import { decodePublicUuid } from '@/lib/replica/decodePublicUuid'
import { debugLog } from '@/lib/telemetry/debugLog'
import type { StepUtilityActionsProps } from '../StepUtilityActions'
import { MasteryAction } from './MasteryAction'
import { useClipMastery } from './useClipMastery'

type StepMasteryProps = StepUtilityActionsProps & { onError: (message: string | null) => void }

/** The feed confirms its own words. A page that only shows a clip writes the mark itself. */
export function StepMastery(props: StepMasteryProps) {
  const { spaceId, step, readOnly = false, feedbackEnabled = true, onRequireAccount } = props
  const { stepId, target } = step
  const mastery = useClipMastery(onRequireAccount ? undefined : spaceId, target.targetId)
  const disabled = Boolean(!readOnly && props.masteredDisabled) || mastery.loading || mastery.error

  useEffect(() => {
    if (feedbackEnabled) debugLog('playback', 'feed mastery availability', { stepId, disabled })
  }, [stepId, feedbackEnabled, disabled])

  function mark(mastered: boolean): Promise<void> {
    const identity = decodePublicUuid(target.targetId, 'tgt_')
    if (!identity) throw new LocalizedError('操作失败，请稍后重试。')
    return setManualMastery(spaceId, identity, mastered)
  }
  return (
    <MasteryAction
      mastered={mastery.mastered}
      disabled={disabled}
      enabled={feedbackEnabled}
      onConfirm={(finish) => {
        if (onRequireAccount) return onRequireAccount()
        return readOnly ? mark(true).then(finish) : props.onMastered?.(finish)
      }}
      onUndo={() => mark(false)}
      onBusyChange={(busy) => busy && props.onError(null)}
      onError={(error) => props.onError(errorMessage(error, '操作失败，请稍后重试。'))}
    />
  )
}
