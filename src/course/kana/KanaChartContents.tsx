/*
 * Draws the whole kana chart from props: a top bar with the way back and the katakana switch, the
 * pages below, and a layer above them for the stroke dialog and the error banner. It holds no
 * state but its measured width, which it passes down to the pager. Until the preferences are ready
 * the switch and the pages are left out, but the way back stays. An open detail moves the focus to
 * the upper layer and hides the chart from screen readers.
 */
import { useState } from 'react'
import { Pressable, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { leaveToWindow, ModalFocus } from '@/ui/ModalFocus'
import { FieldError } from '@/ui/notices/notices'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { KANA_CHART } from './kanaChart'
import type { KanaChartProps } from './KanaChartProps'
import { KanaKatakanaSwitch } from './KanaKatakanaSwitch'
import { KanaPages } from './KanaPages'
import { KanaStrokeDialog } from './KanaStrokeDialog'

const { side, back, standaloneTop, switchTop } = KANA_CHART

export function KanaChartContents(props: KanaChartProps) {
  useTranslation()
  const { ready, preferences, detail } = props
  const window = useWindowDimensions()
  // The window's width stands in until the first layout. Widths of 0 are ignored, because the
  // pager divides its scroll offset by this number.
  const [measuredWidth, setMeasuredWidth] = useState<number>()
  // The upper layer lets touches through where it is empty, so the chart stays usable while no
  // dialog is open. The banner is inside that layer because it must stay reachable when a dialog
  // hides the chart. Boolean() keeps an empty error string from being rendered as bare text, which
  // React Native doesn't allow in a View.
  return (
    <View testID="kana-chart-root" className="flex-1 bg-sheet">
      <SafeAreaView className="flex-1">
        <View
          testID="kana-chart"
          collapsable={false}
          aria-hidden={detail !== null}
          className="flex-1"
          onLayout={({ nativeEvent: { layout } }) =>
            layout.width > 0 && setMeasuredWidth(layout.width)
          }
        >
          <View
            testID="kana-source-top-gap"
            className="items-center"
            style={{ height: standaloneTop, paddingTop: switchTop }}
          >
            <BackButton onPress={props.onClose} />
            {ready && (
              <KanaKatakanaSwitch selected={preferences.showKatakana} onChange={props.onKatakana} />
            )}
          </View>
          {ready ? (
            <KanaPages {...props} pageWidth={measuredWidth ?? window.width} />
          ) : (
            <View testID="kana-initial-state" aria-busy={props.loading} className="flex-1" />
          )}
        </View>
      </SafeAreaView>
      <ModalFocus
        active={detail !== null}
        accessibilityViewIsModal={detail !== null}
        onEscape={leaveToWindow}
        className="pointer-events-box-none absolute inset-0"
      >
        <KanaStrokeDialog {...props} viewportWidth={window.width} viewportHeight={window.height} />
        {Boolean(props.error) && <ErrorBanner {...props} />}
      </ModalFocus>
    </View>
  )
}

function BackButton({ onPress }: { onPress: () => void }) {
  // The icon is hidden from screen readers, since the button's label already says where it leads.
  return (
    <Pressable
      testID="kana-chart-back"
      role="button"
      aria-label={t('返回学习路径')}
      onPress={onPress}
      className="absolute items-center justify-center rounded-full border-[0.5px] border-card-rim bg-canvas shadow-card active:bg-fill"
      style={{ top: back.top, left: back.side, width: back.target, height: back.target }}
    >
      <BrandIcon
        name="nav.chevron-left"
        size={nativeVisualTokens.navigation.iconSize}
        aria-hidden
      />
    </Pressable>
  )
}

function ErrorBanner({ errorKind, onRetry }: KanaChartProps) {
  // The banner is absolutely placed, so it adds the bottom inset itself: with an inset of 34 it
  // sits 34 higher than the side margin alone would put it.
  const bottom = side + useSafeAreaInsets().bottom
  return (
    <Pressable
      testID="kana-error"
      role="button"
      onPress={onRetry}
      className="absolute gap-1 rounded-group bg-fill px-4 py-3 shadow-md"
      style={{ bottom, left: side, right: side }}
    >
      <FieldError>
        {t(errorKind === 'audio' ? '发音暂不可用，请重试' : '假名表暂不可用，请重试。')}
      </FieldError>
      <Text className="text-center text-action" style={KANA_CHART.description}>
        {t('重试')}
      </Text>
    </Pressable>
  )
}
