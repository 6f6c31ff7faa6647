/*
 * Builds sample settings pages for the gallery, each from the same three sections. A single
 * function draws them all, and the props given to it for the page also decide how the sections and
 * rows look, so that page and rows change style together. Between them the rows cover a value, a
 * switch that is on, one that is off and disabled, a pair of choices and a destructive action.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { SettingsPage } from './SettingsPage'
import type { SettingsPageProps } from './SettingsPage'
import { SettingsRow } from './SettingsRow'
import { SettingsSection } from './SettingsSection'

const nothing = () => {}

/**
 * The given props are spread after the defaults, so a state can replace the title or the back
 * button as well as add to them.
 */
const page = (looks: Partial<SettingsPageProps>) => {
  // The surface alone picks the style. With "canvas" the sections are legacy, the icons
  // legacy-beige and the dividers start at tile-icon; without it they are card, bold-bare and
  // bare-icon.
  const legacy = looks.surface === 'canvas'
  const tone = legacy ? 'legacy' : 'card'
  const iconStyle = legacy ? 'legacy-beige' : 'bold-bare'
  return (
    <View className="-mx-page h-[640px]">
      <SettingsPage title={t('学习偏好')} backLabel={t('返回')} onBack={nothing} {...looks}>
        <SettingsSection
          title={t('学习')}
          tone={tone}
          dividerInset={legacy ? 'tile-icon' : 'bare-icon'}
        >
          <SettingsRow
            icon="status.flame"
            iconTone="brand"
            iconStyle={iconStyle}
            label={t('每日目标')}
            value={t('{{count}} 词', { count: 10 })}
            valueTone="highlight"
            onPress={nothing}
          />
          <SettingsRow
            icon="status.bell"
            iconStyle={iconStyle}
            label={t('学习提醒')}
            description={t('每天 {{minutes}} 分钟', { minutes: 10 })}
            checked
            onPress={nothing}
          />
          <SettingsRow
            icon="media.speak"
            iconStyle={iconStyle}
            label={t('播放发音')}
            checked={false}
            disabled
            onPress={nothing}
          />
        </SettingsSection>
        <SettingsSection title={t('使用语言')} tone={legacy ? 'legacy' : 'soft'}>
          <SettingsRow label="简体中文" selected onPress={nothing} />
          <SettingsRow label="English" selected={false} onPress={nothing} />
        </SettingsSection>
        <SettingsSection tone={tone}>
          <SettingsRow
            icon="setting.logout"
            iconStyle={iconStyle}
            label={t('退出当前账号')}
            destructive
            onPress={nothing}
          />
        </SettingsSection>
      </SettingsPage>
    </View>
  )
}

/**
 * States are functions, so t runs when a state is drawn and not when the module loads.
 */
export const settingsKitStates: ComponentStates = {
  name: 'SettingsPage',
  states: {
    'with an action': () => page({ action: { label: t('保存'), onPress: nothing } }),
    'the older look': () => page({ surface: 'canvas' }),
  },
}
