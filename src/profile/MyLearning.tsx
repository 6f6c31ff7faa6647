import { t } from '@/i18n/translator'
import { UnfinishedPage } from '@/ui/UnfinishedPage'

export type MyLearningProps = {
  active: boolean
  /** What the learner is called; empty when nobody knows. */
  name: string
  avatarUrl?: string
  onSettings: () => void
  /** Its presence says that a guest is looking. */
  onSignIn?: () => void
}

export const MyLearning = ({ name, onSettings, onSignIn }: MyLearningProps) => (
  <UnfinishedPage
    title={name || t('我的')}
    icon="tab.account"
    action={
      onSignIn
        ? { label: t('登录后查看'), onPress: onSignIn }
        : { label: t('设置'), onPress: onSettings }
    }
  />
)
