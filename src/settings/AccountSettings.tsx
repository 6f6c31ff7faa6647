import { appVersion } from '@/config/buildIdentity'
import { t, useInterfaceLanguage } from '@/i18n/translator'
import type { SupportDocument } from '@/lib/supportDocuments'
import { analyticsAvailable } from '@/lib/reporting/productAnalytics'
import { storageSize } from '@/media/storage/storageSize'
import type { BrandIconName } from '@/ui/BrandIcon'
import { InlineNotice } from '@/ui/notices/notices'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { SettingsRow, type SettingsRowProps } from '@/ui/settings-kit/SettingsRow'
import { SettingsSection, type SettingsSectionProps } from '@/ui/settings-kit/SettingsSection'
import { Text } from '@/ui/Text'
import type { Appearance } from '@/ui/theme/appearance'
import type { SettingsUpdateStatus } from '@/updates/useSettingsUpdateCheck'
import { ProductAnalyticsPreference } from './AnalyticsConsentRow'

/** An action that this build doesn't have is left out, and its row isn't shown. */
export type AccountSettingsProps = {
  email?: string
  /** In its own words. */
  interfaceLanguage: string
  appearance: Appearance
  /** Absent until it has been measured. */
  storageBytes?: number
  /** Absent until it has been read. */
  aiConsent?: boolean
  aiConsentBusy?: boolean
  updateStatus?: SettingsUpdateStatus
  signingOut?: boolean
  /** Its presence says that nobody is signed in. */
  onSignIn?: () => void
  onAccountManagement: () => void
  onPreferences: () => void
  onReminders?: () => void
  onResources: () => void
  onInterfaceLanguage: () => void
  onAppearance?: () => void
  onStorage: () => void
  onAiConsent: () => void
  onOpenDocument?: (document: SupportDocument) => void
  onSignOut: () => void
  onBack: () => void
}

export function AccountSettings(props: AccountSettingsProps) {
  const {
    storageBytes,
    aiConsent,
    updateStatus,
    signingOut = false,
    onSignIn,
    onOpenDocument,
  } = props
  const language = useInterfaceLanguage()
  const documentRow = (name: SupportDocument, label: string, icon: BrandIconName) =>
    onOpenDocument && <Row label={label} icon={icon} onPress={() => onOpenDocument(name)} />
  return (
    <SettingsPage title={t('设置')} backLabel={t('返回我的')} onBack={props.onBack}>
      <Section title={t('账号')}>
        <Row
          label={onSignIn ? t('登录或注册') : t('账号管理')}
          description={onSignIn ? t('登录后同步学习记录') : props.email}
          icon="tab.account"
          disabled={signingOut}
          onPress={onSignIn ?? props.onAccountManagement}
        />
      </Section>
      <Section title={t('学习')}>
        <Row
          label={t('学习偏好')}
          icon="vocab.filter"
          disabled={signingOut}
          onPress={props.onPreferences}
        />
        {props.onReminders && (
          <Row
            label={t('学习提醒')}
            icon="status.bell"
            iconTone="brand"
            disabled={signingOut}
            onPress={props.onReminders}
          />
        )}
        <Row
          label={t('学习资料')}
          icon="tab.vocab"
          disabled={signingOut}
          onPress={props.onResources}
        />
      </Section>
      <Section title={t('一般偏好')}>
        <Row
          label={t('使用语言')}
          icon="setting.gear"
          value={props.interfaceLanguage}
          disabled={signingOut}
          onPress={props.onInterfaceLanguage}
        />
        {props.onAppearance && (
          <Row
            label={t('外观模式')}
            icon="stat.spark"
            value={props.appearance === 'dark' ? t('深色模式') : t('浅色模式')}
            disabled={signingOut}
            onPress={props.onAppearance}
          />
        )}
      </Section>
      <Section title={t('缓存设置')}>
        <Row
          label={t('释放空间')}
          icon="status.sync-done"
          value={storageBytes === undefined ? undefined : storageSize(storageBytes, language)}
          disabled={signingOut}
          onPress={props.onStorage}
        />
      </Section>
      <Section title={t('帮助与信息')}>
        {analyticsAvailable && <ProductAnalyticsPreference iconStyle="bold-bare" />}
        <Row
          label={t('AI 讲解授权')}
          icon="course.hint"
          value={aiConsent === undefined ? undefined : t(aiConsent ? '已授权' : '未授权')}
          disabled={props.aiConsentBusy}
          onPress={props.onAiConsent}
        />
        {documentRow('community/feedback', t('社区与功能投票'), 'course.report')}
        {documentRow('community/updates', t('更新日志与路线图'), 'stat.spark')}
        {updateStatus && (
          <Row
            label={t('版本更新')}
            icon="status.sync-pending"
            value={updateStatus.value}
            valueTone={updateStatus.tone}
            disabled={signingOut || updateStatus.busy}
            onPress={updateStatus.onPress}
          />
        )}
        {documentRow('help', t('帮助中心'), 'status.help')}
        {documentRow('terms', t('服务条款'), 'course.theory')}
        {documentRow('privacy', t('隐私政策'), 'status.lock')}
      </Section>
      {updateStatus?.error && (
        <InlineNotice action={{ label: t('重试'), onPress: updateStatus.onRetry }}>
          {updateStatus.error}
        </InlineNotice>
      )}
      {!onSignIn && (
        <SettingsSection>
          <SettingsRow
            label={signingOut ? t('正在退出…') : t('退出登录')}
            icon="setting.logout"
            chevron={false}
            disabled={signingOut}
            onPress={props.onSignOut}
          />
        </SettingsSection>
      )}
      {appVersion && (
        <Text typography="caption" className="text-center text-ink-tertiary">
          {appVersion}
        </Text>
      )}
    </SettingsPage>
  )
}

const Section = (props: SettingsSectionProps) => (
  <SettingsSection tone="card" dividerInset="bare-icon" {...props} />
)
const Row = (props: SettingsRowProps) => <SettingsRow iconStyle="bold-bare" {...props} />
