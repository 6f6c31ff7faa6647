import { t, useTranslation } from '@/i18n/translator'
import type { BrandIconName } from '@/ui/BrandIcon'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { UnfinishedPage } from '@/ui/UnfinishedPage'
import { learnerRoute, useBack } from './learnerRoute'

// Addresses that exist before their pages do: a link to one of them tells the truth and leads back.
export const ClipListRoute = learnerRoute(unfinishedRoute('Clip 收藏', 'clip.save'))
export const VocabularyDetailRoute = learnerRoute(unfinishedRoute('词汇详情', 'tab.vocab'))
export const VocabularyListRoute = learnerRoute(unfinishedRoute('个人词汇', 'tab.vocab'))

function unfinishedRoute(title: string, icon: BrandIconName) {
  return function UnfinishedRoute() {
    useTranslation()
    return (
      <SettingsPage title={t(title)} backLabel={t('返回')} onBack={useBack()} scroll={false}>
        <UnfinishedPage title={t(title)} icon={icon} />
      </SettingsPage>
    )
  }
}
