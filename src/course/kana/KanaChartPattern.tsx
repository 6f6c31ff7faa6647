import { StyleSheet } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { t, useTranslation } from '@/i18n/translator'
import { PageWindow } from '@/ui/PageWindow'
import { KanaChartContents } from './KanaChartContents'
import type { KanaChartProps } from './KanaChartProps'

/** The chart in its window. The way back closes the stroke dialog first. */
export function KanaChartPattern(props: KanaChartProps) {
  useTranslation()
  return (
    <PageWindow
      testID="kana-native-modal"
      label={t('50音表')}
      onRequestClose={props.detail ? props.onCloseDetail : props.onClose}
    >
      {/* The application's own root doesn't reach into another window. */}
      <GestureHandlerRootView style={StyleSheet.absoluteFill}>
        <KanaChartContents {...props} />
      </GestureHandlerRootView>
    </PageWindow>
  )
}
