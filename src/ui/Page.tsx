import type { ReactNode } from 'react'
import { ScrollView, View } from 'react-native'
import { useTranslation } from '@/i18n/translator'
import { AppStatusBar } from './AppStatusBar'
import { SafeAreaView } from './SafeAreaView'
import { nativeVisualTokens } from './tokens/nativeVisualTokens'

/** A scrolling page. Its footer rests at the bottom of the screen, or follows longer content. */
export function Page({ children, footer }: { children?: ReactNode; footer?: ReactNode }) {
  useTranslation()
  return (
    <SafeAreaView className="flex-1 bg-canvas">
      <AppStatusBar content={nativeVisualTokens.statusBar.canvas} />
      <ScrollView className="flex-1" contentContainerClassName="grow px-4 py-5">
        <View className="grow">{children}</View>
        {footer && <View className="mt-8 gap-3">{footer}</View>}
      </ScrollView>
    </SafeAreaView>
  )
}
