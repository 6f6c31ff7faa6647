import { t } from '@/i18n/translator'
import { UnfinishedPage } from '@/ui/UnfinishedPage'
import { useEffect } from 'react'

export type GuestFeedControllerProps = {
  supportLanguage: string
  visible: boolean
  onSignIn: () => void
  /** The learner sees something now. */
  onVisualReady: () => void
}

export function GuestFeedController({ onSignIn, onVisualReady }: GuestFeedControllerProps) {
  useEffect(onVisualReady, [onVisualReady])
  return (
    <UnfinishedPage
      title={t('视频流')}
      icon="tab.feed"
      action={{ label: t('登录或注册'), onPress: onSignIn }}
    />
  )
}
