/*
 * Asks whether to clear a storage group, in a dialog that grows to full size as it enters. The
 * parent opens and closes it through `group` alone; the buttons just report the answer. The last
 * group asked about is remembered, so the title holds still while the dialog closes.
 */
import { useEffect, useState } from 'react'
import { Animated, Easing, useWindowDimensions, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type { StorageGroup } from '@/media/storage/StorageResourceManager'
import { useNativeDriver } from '@/platform/animation-driver'
import { DialogWindow } from '@/ui/DialogWindow'
import { DialogChoice } from '@/ui/startup/GateDialog'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'

const { initialScale, fullScale, enterMs, curve, maxHeight, maxHeightRatio } =
  nativeVisualTokens.confirmationDialog

type Answers = { onConfirm: () => void; onCancel: () => void }

/** Open while it has a group to ask about. */
export function ClearConfirmation({ group, ...answers }: Answers & { group: StorageGroup | null }) {
  useTranslation()
  // The question stays while the dialog fades.
  const [asked, setAsked] = useState(group)
  // Setting state while rendering makes React render again at once, before the old title can show.
  // When the group goes from 'downloads' to null the condition fails, and `asked` remains
  // 'downloads'.
  if (group && group !== asked) setAsked(group)
  // A null `asked` gets the cache title too, which matters little as the dialog is closed then.
  const title = asked === 'downloads' ? t('清除下载资源？') : t('清除缓存？')
  return (
    <DialogWindow
      isOpen={group !== null}
      label={title}
      onClose={answers.onCancel}
      className="w-confirmation-dialog max-w-full"
    >
      <Question title={title} {...answers} />
    </DialogWindow>
  )
}

/**
 * The entrance runs once for each mount, since the scale is created with the component and the
 * effect depends on nothing else.
 */
function Question({ title, onConfirm, onCancel }: Answers & { title: string }) {
  const { height } = useWindowDimensions()
  const reduced = useReducedMotion({ assumed: false })
  // With reduced motion the value starts at its target, so the animation below still runs but
  // moves nothing.
  const [scale] = useState(() => new Animated.Value(reduced ? fullScale : initialScale))
  useEffect(() => {
    const easing = Easing.bezier(...curve)
    Animated.timing(scale, {
      toValue: fullScale,
      duration: enterMs,
      easing,
      useNativeDriver,
    }).start()
  }, [scale])
  // The smaller limit wins: a share of the window's height on small screens, the fixed maximum on
  // large ones.
  return (
    <Animated.View
      style={{ transform: [{ scale }], maxHeight: Math.min(height * maxHeightRatio, maxHeight) }}
    >
      <View className="overflow-hidden rounded-notice-dialog bg-canvas">
        <Text typography="title" weight="semibold" role="heading" className="px-5 py-6 text-center">
          {title}
        </Text>
        <View className="h-dialog-rule bg-rule" />
        <View className="flex-row">
          <DialogChoice label={t('取消')} onPress={onCancel} />
          <View className="w-dialog-rule bg-rule" />
          <DialogChoice primary label={t('清除')} onPress={onConfirm} />
        </View>
      </View>
    </Animated.View>
  )
}
