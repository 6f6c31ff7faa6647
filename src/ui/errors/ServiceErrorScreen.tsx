import { useEffect, useLayoutEffect } from 'react'
import { t, useTranslation } from '@/i18n/translator'
import { networkFeedbackPolicy } from '@/lib/connectivity/networkFeedbackPolicy'
import { errorMessage } from '@/lib/errors/errorMessage'
import { debugLog } from '@/lib/telemetry/debugLog'
import { AppStatusBar } from '@/ui/AppStatusBar'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { StartupContent } from '@/ui/startup/StartupContent'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { FailurePage } from './FailurePage'

export type ServiceErrorScreenProps = {
  error: Error
  onRetry: () => void
  onSignOut?: () => void
  /** For a feed that has no words left. Nothing has failed then, and others can be chosen. */
  onChooseBooks?: () => void
  /** Where a retry can't help, but forgetting what is stored does. */
  onStartOver?: () => void
}

/** For a screen that has nothing to show without its data. */
export function ServiceErrorScreen({
  error,
  onRetry,
  onSignOut,
  onChooseBooks,
  onStartOver,
}: ServiceErrorScreenProps) {
  useTranslation()
  const { name, message } = error
  const isOutOfWords = onChooseBooks && name === 'NothingToLearnError'
  const title = name === 'NetworkUnavailableError' ? '没有网络连接' : '出了点问题'
  // From now on the learner cares when the network is back.
  useLayoutEffect(() => networkFeedbackPolicy.registerNetworkChangeNotices(), [])
  useEffect(
    () => debugLog('ui', 'service_error_screen', { reason: message, name, outcome: 'presented' }),
    [message, name],
  )

  return (
    <StartupContent>
      <SafeAreaView className="flex-1 bg-canvas">
        <AppStatusBar content={nativeVisualTokens.statusBar.canvas} />
        <FailurePage
          title={t(isOutOfWords ? '暂时没有更多内容' : title)}
          description={errorMessage(error, '请稍后重试。')}
          onRetry={onRetry}
          secondary={
            isOutOfWords
              ? { label: t('选择其他词书'), onPress: onChooseBooks }
              : ((onSignOut && { label: t('退出当前账号'), onPress: onSignOut }) ??
                (onStartOver && { label: t('重新开始'), onPress: onStartOver }))
          }
        />
      </SafeAreaView>
    </StartupContent>
  )
}
