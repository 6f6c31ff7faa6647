import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { NativeUpdateDialogBody, type NativeUpdateDialogProps } from './NativeUpdateDialog'
import { NativeUpdateScreen, type NativeUpdateScreenProps } from './NativeUpdateScreen'
import { updateActionLabel } from './updateActionLabel'

const nothing = () => {}

const gate = (state: () => Partial<NativeUpdateScreenProps>) => () => (
  <View className="-mx-page h-[520px]">
    <NativeUpdateScreen
      updateLabel={updateActionLabel('android', 'https://pelto.test/app')}
      hasUpdateUrl
      link="untried"
      rechecking={false}
      onUpdate={nothing}
      onCopyLink={nothing}
      onRecheck={nothing}
      {...state()}
    />
  </View>
)

export const nativeUpdateScreenStates: ComponentStates = {
  name: 'NativeUpdateScreen',
  states: {
    'with a page to go to': gate(() => ({})),
    'the page did not open': gate(() => ({ link: 'failed' })),
    'its address copied, checking again': gate(() => ({ link: 'copied', rechecking: true })),
    'with no page': gate(() => ({ hasUpdateUrl: false })),
  },
}

const dialog = (state: () => Partial<NativeUpdateDialogProps>) => () => (
  <View className="-mx-page items-center bg-overlay-backdrop/45 py-6">
    <View className="w-confirmation-dialog">
      <NativeUpdateDialogBody
        targetVersion="1.5.0 (61)"
        updateText={t('前往更新')}
        updateLabel={t('前往更新')}
        hasUpdateUrl
        link="untried"
        onUpdate={nothing}
        onCopyLink={nothing}
        onDismiss={nothing}
        {...state()}
      />
    </View>
  </View>
)

export const nativeUpdateDialogStates: ComponentStates = {
  name: 'NativeUpdateDialog',
  states: {
    offered: dialog(() => ({})),
    'the page did not open': dialog(() => ({ link: 'failed' })),
    'its address copied': dialog(() => ({ link: 'copied' })),
    'with no page': dialog(() => ({ targetVersion: '', hasUpdateUrl: false })),
  },
}
