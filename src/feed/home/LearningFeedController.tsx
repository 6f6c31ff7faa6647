import { t } from '@/i18n/translator'
import { UnfinishedPage } from '@/ui/UnfinishedPage'

export const LearningFeedController = () => <UnfinishedPage title={t('视频流')} icon="tab.feed" />
