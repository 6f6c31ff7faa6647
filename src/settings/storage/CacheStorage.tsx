/*
 * Draws the page on which the learner frees storage: a summary of the device, a row for each
 * group, a confirmation and an overlay while a clear runs. It keeps no state of its own; the props
 * say what to show, and presses go back through the callbacks. A press on a row asks first, and
 * the clear itself belongs to the answer of the confirmation.
 */
import { Modal, ScrollView, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type {
  ClearResult,
  StorageGroup,
  StorageSnapshot,
} from '@/media/storage/StorageResourceManager'
import { AppButton } from '@/ui/AppButton'
import { InlineNotice } from '@/ui/notices/notices'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { SettingsSection } from '@/ui/settings-kit/SettingsSection'
import { Text } from '@/ui/Text'
import { ClearConfirmation } from './ClearConfirmation'
import { DualBallProgress } from './DualBallProgress'
import { StorageGroupRow } from './StorageGroupRow'
import { StorageSummary } from './StorageSummary'

export type CacheStorageProps = {
  /**
   * Null while nothing has been measured. A snapshot may still lack its device or the figures of a
   * resource.
   */
  snapshot: StorageSnapshot | null
  loading: boolean
  /**
   * A new measurement is running; the old figures stay on screen, and the retry button is disabled
   * meanwhile.
   */
  refreshing: boolean
  /** The resources that are being cleared. */
  cleaning: readonly string[]
  /**
   * The group the learner is being asked about, or null while no question is open.
   */
  confirmation: StorageGroup | null
  /** The results of the last clear. */
  results: readonly ClearResult[]
  /**
   * Text that is shown as it is, so it has to be translated already.
   */
  error: string | null
  /**
   * Asks for a clear. The work starts with onConfirm.
   */
  onClear: (group: StorageGroup) => void
  onConfirm: () => void
  onCancel: () => void
  onRetry: () => void
  onBack: () => void
}

/**
 * Also the order of the rows on the page.
 */
const GROUPS: readonly StorageGroup[] = ['cache', 'downloads']

export function CacheStorage(props: CacheStorageProps) {
  const { snapshot, loading, refreshing, confirmation, error } = props
  useTranslation()
  // One resource is enough to block going back, both rows and the retry, and to bring up the
  // overlay.
  const busy = props.cleaning.length > 0
  const resources = snapshot?.resources ?? []
  // Without a device this is undefined and counts as incomplete. A single resource with an error
  // is enough too, and so is a failed clear, since its message arrives in `error`. Incomplete
  // figures bring up the button that measures again.
  const isComplete =
    snapshot?.device?.appBytesComplete && !error && !resources.some((each) => each.error)
  return (
    <SettingsPage
      title={t('释放空间')}
      backLabel={t('返回设置')}
      backDisabled={busy || confirmation !== null}
      onBack={props.onBack}
      scroll={false}
    >
      <ScrollView
        contentContainerClassName="mx-page gap-4 py-4"
        showsVerticalScrollIndicator={false}
      >
        <StorageSummary device={snapshot?.device ?? null} loading={loading} />
        {!loading && !snapshot?.device && (
          <InlineNotice>
            {snapshot?.deviceError === 'StorageModuleUnavailable'
              ? t('当前安装版本不支持完整存储统计，请更新 App。')
              : t('无法统计 App 磁盘占用，请重试。')}
          </InlineNotice>
        )}
        {error && <InlineNotice>{error}</InlineNotice>}
        <SettingsSection>
          {GROUPS.map((group) => (
            <StorageGroupRow
              key={group}
              group={group}
              resources={resources}
              results={props.results}
              loading={loading}
              busy={busy}
              onClear={() => props.onClear(group)}
            />
          ))}
        </SettingsSection>
        <Text typography="footnote" className="px-2 text-ink-tertiary">
          {t('存储占用会随着使用而变化。清理后，需要的资源会重新下载。')}
        </Text>
        {!loading && !isComplete && (
          <AppButton variant="ghost" isDisabled={busy || refreshing} onPress={props.onRetry}>
            {refreshing ? t('正在统计…') : t('重新统计')}
          </AppButton>
        )}
      </ScrollView>
      <ClearConfirmation
        group={confirmation}
        onConfirm={props.onConfirm}
        onCancel={props.onCancel}
      />
      {busy && <BusyOverlay />}
    </SettingsPage>
  )
}

/**
 * The system's back action asks a Modal to close. Ignoring it keeps the overlay up until the clear
 * has ended.
 */
const ignoreBack = () => {}

/**
 * Mounted just while busy, so the Modal needs no `visible` prop. It covers the page and keeps
 * presses from reaching it.
 */
function BusyOverlay() {
  return (
    <Modal transparent statusBarTranslucent onRequestClose={ignoreBack}>
      <View className="flex-1 items-center justify-center" accessibilityViewIsModal>
        <View
          accessible
          role="progressbar"
          aria-label={t('正在清理…')}
          className="size-[55px] items-center justify-center rounded-[4px] bg-shadow-ink/85"
        >
          <DualBallProgress />
        </View>
      </View>
    </Modal>
  )
}
