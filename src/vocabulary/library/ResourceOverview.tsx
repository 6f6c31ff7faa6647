/*
 * Draws a settings page with two rows, for saved words and saved clips, and leaves all navigation
 * to its callbacks.
 */
import { t, useTranslation } from '@/i18n/translator'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { SettingsRow } from '@/ui/settings-kit/SettingsRow'
import { SettingsSection } from '@/ui/settings-kit/SettingsSection'

export type ResourceOverviewProps = {
  onVocabulary: () => void
  onClips: () => void
  onBack: () => void
}

/** What the learner has kept: words and clips. */
export function ResourceOverview({ onVocabulary, onClips, onBack }: ResourceOverviewProps) {
  // Called for its effect alone: the texts come from the plain t, which can't make a component
  // draw again by itself.
  useTranslation()
  return (
    <SettingsPage title={t('学习资料')} backLabel={t('返回我的')} onBack={onBack}>
      <SettingsSection>
        <SettingsRow label={t('个人词汇')} onPress={onVocabulary} />
        <SettingsRow label={t('Clip 收藏')} onPress={onClips} />
      </SettingsSection>
    </SettingsPage>
  )
}
