/*
 * Shows the size of the application and a bar that sets it against the whole device. The measured
 * bytes become shares between 0 and 1, and each share becomes the animated width of a segment. The
 * segments overlap: the used space lies below, the application on top of it, and the bare track
 * stands for what is free.
 */
import { useEffect, useState } from 'react'
import { Animated, View } from 'react-native'
import { t, useInterfaceLanguage } from '@/i18n/translator'
import { storageCategorySize, storageGigabytes } from '@/media/storage/storageSize'
import type { DeviceUsage } from '@/platform/device-storage/contract'
import { cn } from '@/ui/classNames'
import { SettingsSection } from '@/ui/settings-kit/SettingsSection'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

/** How much the application takes, beside everything else on the device. */
export function StorageSummary({
  device,
  loading,
}: {
  /**
   * Null while measuring and also after a failure; `loading` tells the two apart.
   */
  device: DeviceUsage | null
  loading: boolean
}) {
  const language = useInterfaceLanguage()
  // Missing bytes, a missing device and a total of 0 all give 0, so nothing is divided by zero.
  // The clamp keeps odd figures inside the bar.
  const shareOf = (bytes = 0) =>
    device?.totalBytes ? Math.min(Math.max(bytes / device.totalBytes, 0), 1) : 0
  const app = shareOf(device?.appBytes)
  // Includes the application. With 20 of 64 GB free it is 1 - 0.3125 = 0.6875; with 1.5 GB for the
  // application, about 0.664 stays visible as other use. The maximum keeps it from being shorter
  // than the segment on top.
  const used = device ? Math.max(app, 1 - shareOf(device.freeBytes)) : 0
  return (
    <SettingsSection>
      <View className="gap-1 px-cell-inset py-3">
        <Text typography="label" weight="medium" role="heading" aria-level={2}>
          {t('App 存储空间')}
        </Text>
        <Text typography="heading" weight="bold" className="tabular-nums">
          {device ? totalText(device, language) : loading ? t('正在统计…') : '—'}
        </Text>
        {device && (
          <Text typography="detail" className="text-ink-tertiary">
            {device.appBytesComplete
              ? t('占设备存储空间的 {{percent}}%', { percent: Math.round(app * 100) })
              : t('部分文件暂时无法读取，实际占用可能更高。')}
          </Text>
        )}
        <View
          accessible
          role="img"
          aria-label={t('设备存储分布')}
          className="my-2 h-4 overflow-hidden rounded-[5px] bg-rule"
        >
          <Segment share={used} color="bg-ink-tertiary" />
          <Segment share={app} color="bg-action" />
        </View>
        <View className="flex-row flex-wrap gap-x-4 gap-y-1">
          <LegendEntry color="bg-action" label={t('本 App')} />
          <LegendEntry color="bg-ink-tertiary" label={t('其他已用空间')} />
          <LegendEntry color="bg-rule" label={t('可用空间')} />
        </View>
      </View>
    </SettingsSection>
  )
}

/** Below this, two digits of gigabytes tell nothing. */
const TINY_BYTES = 2 ** 30 / 10

/**
 * The limit is a tenth of 2 ** 30, about 107 million bytes. A size below it is formatted by
 * storageCategorySize, while one at the limit or above is given in gigabytes. An incomplete count
 * is worded as what was counted so far.
 */
function totalText({ appBytes, appBytesComplete }: DeviceUsage, language: string): string {
  const isTiny = appBytes < TINY_BYTES
  const size = isTiny
    ? storageCategorySize(appBytes, language)
    : storageGigabytes(appBytes, language)
  return appBytesComplete ? size : t('已统计 {{size}}', { size })
}

/**
 * Starts empty and grows to its share after mounting.
 */
function Segment({ share, color }: { share: number; color: string }) {
  const [shown] = useState(() => new Animated.Value(0))
  useEffect(() => {
    const duration = nativeVisualTokens.storageUsage.transitionMs
    // The native driver can't animate a width, so this has to run in JavaScript.
    const easing = Animated.timing(shown, { toValue: share, duration, useNativeDriver: false })
    easing.start()
    // A new share stops the running animation, and the next one continues from the width reached.
    return () => easing.stop()
  }, [shown, share])
  // A share of 0.25 becomes '25%'.
  const width = shown.interpolate({ inputRange: [0, 1], outputRange: ['0%', '100%'] })
  return (
    <Animated.View style={{ position: 'absolute', top: 0, bottom: 0, left: 0, width }}>
      <View className={cn('flex-1', color)} />
    </Animated.View>
  )
}

/**
 * The colours are passed in apart from the bar, so a change to a segment or the track has to be
 * made in the legend too.
 */
function LegendEntry({ color, label }: { color: string; label: string }) {
  return (
    <View className="flex-row items-center gap-1.5">
      <View className={cn('size-2 rounded-full', color)} />
      <Text typography="caption" className="text-ink-secondary">
        {label}
      </Text>
    </View>
  )
}
