import { t } from '@/i18n/translator'
import { UnfinishedPage } from '@/ui/UnfinishedPage'

export type WordStatus = 'todo' | 'learning' | 'known'

export type LearningCenterHomeProps = {
  tab: WordStatus
  onTab: (tab: WordStatus) => void
  words: readonly never[]
  counts: Readonly<Record<WordStatus, number>>
  books: readonly never[]
  guest?: boolean
  error?: Error
  onRetry: () => void
  onManage: () => void
  onRequireAccount: () => void
  onWord: () => void
  onPlay: () => void
}

export const LearningCenterHome = ({ onRequireAccount }: LearningCenterHomeProps) => (
  <UnfinishedPage
    title={t('词汇')}
    icon="tab.vocab"
    action={{ label: t('登录或注册'), onPress: onRequireAccount }}
  />
)
