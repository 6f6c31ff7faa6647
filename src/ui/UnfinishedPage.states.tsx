/*
 * Gives two renderings of UnfinishedPage, with and without an action, each in a box 420px high,
 * because the page is flex-1 and takes its height from its parent.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from './gallery/componentStates'
import { UnfinishedPage } from './UnfinishedPage'

export const unfinishedPageStates: ComponentStates = {
  name: 'UnfinishedPage',
  states: {
    'with something to do': () => (
      <View className="-mx-page h-[420px]">
        <UnfinishedPage
          title={t('词汇')}
          icon="tab.vocab"
          action={{ label: t('登录或注册'), onPress: () => {} }}
        />
      </View>
    ),
    'with nothing to do': () => (
      <View className="-mx-page h-[420px]">
        <UnfinishedPage title={t('精听')} icon="clip.listening" />
      </View>
    ),
  },
}
