import { t } from '@/i18n/translator'
import { asciiDigits } from '@/lib/asciiDigits'
import { errorMessage, optionalErrorMessage } from '@/lib/errors/errorMessage'
import { ContractError } from '@/lib/errors/contractFault'
import { captureProduct } from '@/lib/reporting/productEvents'
import { useHapticScope } from '@/ui/haptics'
import { DailyTarget } from './DailyTarget'
import { dailyTargetRead, prepareDailyTarget } from './dailyTargetSetting'
import { attempt, useSettingForm, type FormVisit } from './useSettingForm'

type Props = { spaceId: string; onBack: () => void; onSaved?: () => unknown }

export function DailyTargetController({ spaceId, onBack, onSaved }: Props) {
  const read = dailyTargetRead(spaceId)
  const form = useSettingForm('daily-target', read)
  const haptics = useHapticScope()
  const value = form.draft ?? form.stored?.toString() ?? ''
  const busy = form.saving || form.loading

  const save = () => {
    if (busy) return
    const feel = haptics.capture()
    const saveTarget = async (visit: FormVisit) => {
      // `Number` alone would take "1e3" and "0x10" too.
      const typed = asciiDigits(value.trim())
      const target = /^\d+$/.test(typed) ? Number(typed) : NaN
      await visit.commit(target, () => prepareDailyTarget({ scopeId: spaceId, target }))
      void attempt('daily target refresh failed', read.refresh)
      if (!visit.isCurrent) return
      if (form.stored !== undefined && form.stored !== target) {
        captureProduct('daily_goal_changed', { kind: 'new', target })
      }
      void attempt('daily target saved callback failed', () => onSaved?.())
      form.edit({ notice: t('目标已保存') })
      feel.emit('action')
    }
    void form.save(saveTarget, (error) => {
      feel.emit('reject')
      const isInvalid =
        error instanceof ContractError && error.fault.code === 'invalid-daily-target'
      return isInvalid
        ? t('请输入有效的非负整数。')
        : errorMessage(error, '无法保存每日目标，请重试。')
    })
  }

  return (
    <DailyTarget
      value={value}
      busy={busy}
      saved={form.notice !== undefined}
      error={form.error ?? optionalErrorMessage(form.readFault, '无法读取每日目标，请重试。')}
      onChange={(draft) => form.edit({ draft, notice: undefined })}
      onSave={save}
      onBack={onBack}
    />
  )
}
