import { t } from '@/i18n/translator'
import { deviceTimeZone } from '@/learning/study/deviceTimeZone'
import { normalizeTimeZone } from '@/learning/study/normalizeTimeZone'
import { prepareTimeZoneChange, timeZonePreferenceRead } from '@/learning/study/timeZonePreference'
import { errorMessage, optionalErrorMessage } from '@/lib/errors/errorMessage'
import { useHapticScope } from '@/ui/haptics'
import { attempt, useSettingForm } from './useSettingForm'

export type TimeZoneSetting = ReturnType<typeof useTimeZoneSetting>

export function useTimeZoneSetting(spaceId: string) {
  const read = timeZonePreferenceRead(spaceId)
  const { stored: preference, edit, ...form } = useSettingForm('time-zone', read)
  const haptics = useHapticScope()
  const draft = form.draft ?? preference?.pendingTimeZone ?? preference?.timeZone ?? ''

  return {
    preference,
    draft,
    loading: form.loading,
    saving: form.saving,
    notice: form.notice,
    error: form.error ?? optionalErrorMessage(form.readFault, '无法读取学习日时区。'),
    setDraft: (text: string) => edit({ draft: text }),

    useDeviceZone(): void {
      try {
        edit({ draft: deviceTimeZone(), error: undefined })
      } catch (error) {
        edit({ error: errorMessage(error, '无法读取学习日时区。') })
      }
    },

    async save(): Promise<void> {
      if (!preference) return
      const feel = haptics.capture()
      await form.save(
        async (visit) => {
          const zone = normalizeTimeZone(draft)
          const { result } = await visit.commit(zone, () => prepareTimeZoneChange(spaceId, zone))
          const { timeZone, pendingTimeZone } = result
          void attempt('time zone preference refresh failed', read.refresh)
          if (!visit.isCurrent) return
          const notice = pendingTimeZone ? t('已保存；后续学习生效。') : t('学习日时区已立即生效。')
          edit({ draft: pendingTimeZone ?? timeZone, notice })
          feel.emit('action')
        },
        (error) => {
          feel.emit('reject')
          return errorMessage(error, '无法保存学习日时区。')
        },
      )
    },
  }
}
