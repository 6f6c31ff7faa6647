import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { SettingsPage } from './SettingsPage'
import type { SettingsPageProps } from './SettingsPage'
import { SettingsRow } from './SettingsRow'
import { SettingsSection } from './SettingsSection'

const nothing = () => {}

const page = (looks: Partial<SettingsPageProps>) => {
  const legacy = looks.surface === 'canvas'
  const tone = legacy ? 'legacy' : 'card'
  const iconStyle = legacy ? 'legacy-beige' : 'bold-bare'
  return (
    <View className="-mx-page h-[640px]">
      <SettingsPage title="学习偏好" backLabel="返回" onBack={nothing} {...looks}>
        <SettingsSection
          title="每日学习"
          tone={tone}
          dividerInset={legacy ? 'tile-icon' : 'bare-icon'}
        >
          <SettingsRow
            icon="status.flame"
            iconTone="brand"
            iconStyle={iconStyle}
            label="每日目标"
            value="10 个词"
            valueTone="highlight"
            onPress={nothing}
          />
          <SettingsRow
            icon="status.bell"
            iconStyle={iconStyle}
            label="学习提醒"
            description="每天晚上 8 点"
            checked
            onPress={nothing}
          />
          <SettingsRow
            icon="media.speak"
            iconStyle={iconStyle}
            label="自动播放"
            checked={false}
            disabled
            onPress={nothing}
          />
        </SettingsSection>
        <SettingsSection title="界面语言" tone={legacy ? 'legacy' : 'soft'}>
          <SettingsRow label="简体中文" selected onPress={nothing} />
          <SettingsRow label="English" selected={false} onPress={nothing} />
        </SettingsSection>
        <SettingsSection tone={tone}>
          <SettingsRow
            icon="setting.logout"
            iconStyle={iconStyle}
            label="退出当前账号"
            destructive
            onPress={nothing}
          />
        </SettingsSection>
      </SettingsPage>
    </View>
  )
}

export const settingsKitStates: ComponentStates = {
  name: 'SettingsPage',
  states: {
    'with an action': () => page({ action: { label: '保存', onPress: nothing } }),
    'the older look': () => page({ surface: 'canvas' }),
  },
}
