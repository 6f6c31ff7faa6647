import type { ReactNode } from 'react'
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { DailyTarget, type DailyTargetProps } from './DailyTarget'
import { TimeZoneForm } from './TimeZoneScreen'
import type { TimeZoneSetting } from './useTimeZoneSetting'

const nothing = async () => {}
const page = (height: number, content: ReactNode) => (
  <View className="-mx-page" style={{ height }}>
    {content}
  </View>
)

const target = (state: Partial<DailyTargetProps>) =>
  page(
    320,
    <DailyTarget
      value="15"
      busy={false}
      saved={false}
      error={null}
      onChange={nothing}
      onSave={nothing}
      onBack={nothing}
      {...state}
    />,
  )

export const dailyTargetStates: ComponentStates = {
  name: 'DailyTarget',
  ground: 'sheet',
  states: {
    loading: () => target({ value: '', busy: true }),
    saved: () => target({ saved: true }),
    refused: () => target({ value: '12a', error: t('请输入有效的非负整数。') }),
  },
}

const zone = (state: Partial<TimeZoneSetting>) =>
  page(
    520,
    <TimeZoneForm
      preference={{ timeZone: 'Asia/Shanghai' }}
      draft="Europe/Paris"
      loading={false}
      saving={false}
      notice={undefined}
      error={null}
      setDraft={nothing}
      useDeviceZone={nothing}
      save={nothing}
      onBack={nothing}
      {...state}
    />,
  )

export const timeZoneStates: ComponentStates = {
  name: 'TimeZone',
  ground: 'sheet',
  states: {
    'a change that waits': () =>
      zone({
        preference: { timeZone: 'America/Argentina/Buenos_Aires', pendingTimeZone: 'Europe/Paris' },
        notice: t('已保存；后续学习生效。'),
      }),
    refused: () =>
      zone({ draft: 'Mars', error: t('时区无效，请使用 IANA 名称，例如 Asia/Shanghai。') }),
  },
}
