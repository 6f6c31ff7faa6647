/*
 * Draws one dialog for the current phase of a startup update: an error card with a single button,
 * a short status, or a progress bar. The phase and the percentage come from the caller, and
 * presses go back through callbacks. The screen acts by itself in one case only: some time after
 * "complete" it asks for the restart, so the full bar can be seen first.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { ActivityIndicator, Animated, View } from 'react-native'
import { formatNumber, t, useTranslation } from '@/i18n/translator'
import { cn } from '@/ui/classNames'
import { GateDialog, GateDialogAction } from '@/ui/startup/GateDialog'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'
import type { StartupUpdatePhase } from './createStartupUpdate'

export type StartupUpdateScreenProps = {
  phase: StartupUpdatePhase
  /** In percent. */
  progress: number
  onRetry: () => void
  onRestart: () => void
  /**
   * Without it the button of the "restart_required" card calls `onRestart`.
   */
  onClose?: () => void
}

export function StartupUpdateScreen({
  phase,
  progress,
  onRetry,
  onRestart,
  onClose = onRestart,
}: StartupUpdateScreenProps) {
  useTranslation()
  // Calls the newest `onRestart` without being a dependency of the effect. Otherwise a parent that
  // passes a new function on each render would start the pause again.
  const restart = useEffectEvent(onRestart)
  useEffect(() => {
    if (phase !== 'complete') return
    const timer = setTimeout(() => restart(), nativeVisualTokens.startupUpdate.completionMs)
    // Leaving the phase or unmounting cancels the restart that was still to come.
    return () => clearTimeout(timer)
  }, [phase])

  switch (phase) {
    case 'restart_required':
      return (
        <ErrorCard
          title={t('请重新打开应用')}
          text={t('更新已下载完成，请关闭应用后重新打开。')}
          action={t('关闭应用')}
          onPress={onClose}
        />
      )
    case 'offline':
      return (
        <ErrorCard
          title={t('未连接网络')}
          text={t('联网后继续更新。')}
          action={t('重试')}
          onPress={onRetry}
        />
      )
    case 'failed':
      return (
        <ErrorCard
          title={t('更新中断')}
          text={t('无法连接网络，请检查网络后重试。')}
          action={t('重试')}
          onPress={onRetry}
        />
      )
    case 'checking':
      return <Status text={t('检查更新…')} />
    case 'restarting':
      return <Status text={t('正在重启…')} />
    // "downloading" and "complete" share this branch, so the bar stays mounted and fills up to 100
    // instead of being drawn anew.
    default:
      return (
        <Progress complete={phase === 'complete'} percent={phase === 'complete' ? 100 : progress} />
      )
  }
}

/**
 * Has just one action and no way to dismiss it, as the application can't be used in these phases.
 */
function ErrorCard({
  title,
  text,
  action,
  onPress,
}: {
  title: string
  text: string
  action: string
  onPress: () => void
}) {
  return (
    <GateDialog testID="startup-update-error-card" label={title}>
      <View className="gap-2 p-5">
        <Text typography="title" weight="semibold" className="text-center" role="heading">
          {title}
        </Text>
        <Text typography="footnote" className="text-center text-ink-secondary">
          {text}
        </Text>
      </View>
      <GateDialogAction label={action} onPress={onPress} />
    </GateDialog>
  )
}

function Status({ text }: { text: string }) {
  return (
    <GateDialog testID="startup-update-status-hud" label={text} compact>
      <View className="flex-row items-center gap-3 px-5 py-4">
        <Spinner />
        <Text typography="label" weight="medium" aria-live="polite">
          {text}
        </Text>
      </View>
    </GateDialog>
  )
}

/**
 * At 0 percent a spinner takes the place of the number, so a download that has not reported
 * progress still shows activity.
 */
function Progress({ complete, percent }: { complete: boolean; percent: number }) {
  const title = complete ? t('下载完成') : t('正在下载')
  const width = useFill(percent)
  return (
    <GateDialog testID="startup-update-progress-hud" label={title}>
      <View className="gap-3 p-5">
        <View className="flex-row items-center justify-between">
          <Text typography="label" weight="semibold" role="heading" aria-live="polite">
            {title}
          </Text>
          {percent === 0 ? (
            <Spinner />
          ) : (
            <Text typography="label" className="tabular-nums text-ink-secondary">
              {formatNumber(percent / 100, { style: 'percent' })}
            </Text>
          )}
        </View>
        <View
          accessible
          role="progressbar"
          aria-label={t('更新下载进度')}
          aria-valuemin={0}
          aria-valuemax={100}
          aria-valuenow={percent}
          className="h-1 overflow-hidden rounded-full bg-rule"
        >
          <Animated.View style={{ flex: 1, width }}>
            <View className={cn('flex-1 rounded-full', complete ? 'bg-known' : 'bg-action')} />
          </Animated.View>
        </View>
      </View>
    </GateDialog>
  )
}

/**
 * Turns the percentage into an animated width: 42 ends at "42%".
 */
function useFill(percent: number) {
  const reduced = useReducedMotion({ assumed: false })
  // Created once and starting at the first percentage, so a bar that mounts at 42 doesn't run up
  // from 0.
  const [fill] = useState(() => new Animated.Value(percent))
  useEffect(() => {
    // A duration of 0 makes the bar jump to its value for those who want less motion.
    const duration = reduced ? 0 : nativeVisualTokens.motion.shortMs
    // The native driver can't animate a width, so this has to run in JavaScript.
    const filling = Animated.timing(fill, { toValue: percent, duration, useNativeDriver: false })
    filling.start()
    // A newer percentage stops the running animation, and the next one goes on from the width
    // reached.
    return () => filling.stop()
  }, [fill, percent, reduced])
  return fill.interpolate({ inputRange: [0, 100], outputRange: ['0%', '100%'] })
}

function Spinner() {
  // Hidden from screen readers, because the text beside it already says what is going on.
  return <ActivityIndicator size="small" color={useThemeColor('action')} aria-hidden />
}
