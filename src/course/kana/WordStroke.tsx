/*
 * Shows the drawing of a kana with its two buttons, or for a short while an empty block of the
 * same height. Which comes first is settled on mounting, so a replay needs a new instance:
 * onReplay tells the parent, and KanaStrokeDialog changes the key by the new count.
 */
import { useEffect, useState } from 'react'
import { Pressable, View } from 'react-native'
import { t } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import { KANA_CHART } from './kanaChart'
import type { KanaStrokeDetail } from './KanaChartProps'
import { KanaStroke } from './KanaStroke'

type WordStrokeProps = { detail: KanaStrokeDetail; onSwitch: () => void; onReplay: () => void }

/** The drawing under its two buttons. A replay begins with a blink, so that it is seen to begin. */
export function WordStroke({ detail, onSwitch, onReplay }: WordStrokeProps) {
  const { character, image } = detail
  // A count of 0 is the first showing and appears at once; from 1 on the gap comes first. A
  // changed count has no effect on an instance that is already mounted.
  const [shown, setShown] = useState(detail.replay === 0)
  // KanaStroke mounts when the gap ends, so its animation doesn't run unseen. The cleanup stops
  // the timer if the dialog goes away within the gap.
  useEffect(() => {
    if (shown) return
    const timer = setTimeout(() => setShown(true), KANA_CHART.replayGapMs)
    return () => clearTimeout(timer)
  }, [shown])

  // The height is 48 + 16 + 120 + 12 = 196, so the text below stays where it is during the blink.
  if (!shown)
    return <View testID="kana-stroke-replay-gap" style={{ height: KANA_CHART.replayPlaceholder }} />
  return (
    <View
      className="items-center"
      style={{ gap: KANA_CHART.dialogGap, paddingBottom: KANA_CHART.afterStroke }}
    >
      <View className="flex-row" style={{ gap: KANA_CHART.strokeControlsGap }}>
        <Control testID="kana-stroke-switch" label={t('切换假名')} onPress={onSwitch} />
        <Control testID="kana-stroke-replay" label={t('再看一遍')} onPress={onReplay} />
      </View>
      {image ? (
        <KanaStroke key={character} image={image} label={character} />
      ) : (
        <Text className="text-ink-secondary" style={KANA_CHART.description}>
          {t('笔画暂不可用')}
        </Text>
      )}
    </View>
  )
}

function Control({
  testID,
  label,
  onPress,
}: {
  testID: string
  label: string
  onPress: () => void
}) {
  // The minimum height is also part of the replay placeholder. A button that grows beyond it makes
  // the drawing's block higher than the gap.
  const { controlMinWidth: minWidth, controlMinHeight: minHeight, controlPadding } = KANA_CHART
  return (
    <Pressable
      testID={testID}
      role="button"
      onPress={onPress}
      className="items-center justify-center rounded-button-md active:bg-fill"
      style={{ minWidth, minHeight, paddingHorizontal: controlPadding }}
    >
      <Text weight="medium" className="text-action" style={KANA_CHART.controlLabel}>
        {label}
      </Text>
    </Pressable>
  )
}
