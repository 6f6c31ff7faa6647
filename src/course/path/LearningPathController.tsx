import { t } from '@/i18n/translator'
import { UnfinishedPage } from '@/ui/UnfinishedPage'

export type LearningPathControllerProps = {
  active: boolean
  /** A lesson that the learner chose is open. */
  onEnter: () => void
  /** Called in place of opening a lesson. */
  onRequireAccount?: () => void
}

export function LearningPathController({ onRequireAccount }: LearningPathControllerProps) {
  return (
    <UnfinishedPage
      title={t('路径')}
      icon="tab.path"
      action={onRequireAccount && { label: t('登录或注册'), onPress: onRequireAccount }}
    />
  )
}
