import { useRouter } from 'expo-router'
import { t, useTranslation } from '@/i18n/translator'
import type { BrandIconName } from '@/ui/BrandIcon'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { UnfinishedPage } from '@/ui/UnfinishedPage'

// Addresses that exist before their pages do: a link to one of them tells the truth and leads back.
export const UnifiedAssistantRoute = unfinishedRoute('AI 讲解', 'clip.explain')
export const FeedClipRoute = unfinishedRoute('视频流', 'tab.feed')
export const ClipListRoute = unfinishedRoute('Clip 收藏', 'clip.save')
export const CourseRoute = unfinishedRoute('学习路径', 'tab.path')
export const DailyTargetRoute = unfinishedRoute('每日目标', 'stat.spark')
export const ReminderPreferencesRoute = unfinishedRoute('每日提醒', 'status.bell')
export const TimeZoneRoute = unfinishedRoute('学习日时区', 'status.clock')
export const CacheStorageRoute = unfinishedRoute('缓存设置', 'setting.gear')
export const StreakRoute = unfinishedRoute('连续学习', 'status.flame')
export const VocabularyDetailRoute = unfinishedRoute('词汇', 'tab.vocab')
export const VocabularyListRoute = unfinishedRoute('词汇', 'tab.vocab')

function unfinishedRoute(title: string, icon: BrandIconName) {
  return function UnfinishedRoute() {
    useTranslation()
    const router = useRouter()
    const leave = () => (router.canGoBack() ? router.back() : router.replace('/'))
    return (
      <SettingsPage title={t(title)} onBack={leave} scroll={false}>
        <UnfinishedPage title={t(title)} icon={icon} />
      </SettingsPage>
    )
  }
}
