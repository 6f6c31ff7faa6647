import { useQuery } from '@tanstack/react-query'
import { Redirect } from 'expo-router'
import { AccountManagementController } from '@/account/AccountManagementController'
import { useKanaChartPreferences } from '@/course/kana/useKanaChartPreferences'
import { kanaStrokeAttribution } from '@/course/syllabary/kanaStrokeAttribution'
import { useLearningActions } from '@/learning/app/LearningFlow'
import { errorText } from '@/lib/errors/errorText'
import {
  openSupportDocument,
  supportDocumentsAvailable,
  type SupportDocument,
} from '@/lib/supportDocuments'
import { debugFail } from '@/lib/telemetry/debugLog'
import { storageQuery } from '@/media/storage/cacheStorage'
import { inAppBrowser } from '@/platform/in-app-browser'
import { AccountSettings } from '@/settings/AccountSettings'
import { AppearancePage } from '@/settings/AppearancePage'
import { DailyTargetController } from '@/settings/forms/DailyTargetController'
import { TimeZoneScreen } from '@/settings/forms/TimeZoneScreen'
import { InterfaceLanguageController } from '@/settings/forms/InterfaceLanguageController'
import { LearningPreferences } from '@/settings/LearningPreferences'
import { NotificationSettingsController } from '@/settings/reminders/NotificationSettingsController'
import { CacheStorageController } from '@/settings/storage/CacheStorageController'
import { useAiConsentRow } from '@/settings/useAiConsentRow'
import { useAppearanceChoice } from '@/settings/useAppearanceChoice'
import { darkModeEnabled, useAppAppearance } from '@/ui/theme/appearance'
import { useSettingsUpdateCheck } from '@/updates/useSettingsUpdateCheck'
import { learnerRoute, useBack } from './learnerRoute'

export const SettingsRoute = learnerRoute(function Settings({ app, learning, user, router, back }) {
  const { supportOptions, signOutBusy, handleSignOut } = app
  const { supportLanguage } = learning
  const language = supportOptions.find(({ languageTag }) => languageTag === supportLanguage)
  return (
    <AccountSettings
      email={user.email}
      interfaceLanguage={language?.displayName ?? supportLanguage}
      appearance={useAppAppearance()}
      updateStatus={useSettingsUpdateCheck()}
      storageBytes={useQuery(storageQuery()).data?.device?.appBytes}
      {...useAiConsentRow()}
      signingOut={signOutBusy}
      onAccountManagement={() => router.push('/account-management')}
      onPreferences={() => router.push('/preferences')}
      onReminders={() => router.push('/preferences/reminders')}
      onResources={() => router.push('/resources')}
      onInterfaceLanguage={() => router.push('/preferences/language')}
      onAppearance={darkModeEnabled ? () => router.push('/preferences/appearance') : undefined}
      onStorage={() => router.push('/settings/storage')}
      onOpenDocument={supportDocumentsAvailable ? openDocument : undefined}
      onSignOut={() => void handleSignOut()}
      onBack={back}
    />
  )
})

export const PreferencesRoute = learnerRoute(function Preferences({ router, back }) {
  const kana = useKanaChartPreferences()
  return (
    <LearningPreferences
      showKanaStrokes={kana.value.showStrokes}
      kanaPreferenceBusy={!kana.ready || kana.busy}
      onKanaStrokes={(value) => kana.change({ kind: 'strokes', value })}
      onKanaStrokeLicense={openStrokeLicense}
      onDailyTarget={() => router.push('/preferences/daily-target')}
      onTimeZone={() => router.push('/preferences/time-zone')}
      onBack={back}
    />
  )
})

export const DailyTargetRoute = learnerRoute(function DailyTarget({ learning: { scopeId }, back }) {
  const { refreshPlan } = useLearningActions()
  return (
    <DailyTargetController key={scopeId} spaceId={scopeId} onSaved={refreshPlan} onBack={back} />
  )
})

export const TimeZoneRoute = learnerRoute(({ learning, back }) => (
  <TimeZoneScreen spaceId={learning.scopeId} onBack={back} />
))

/** The reminders belong to the device. Onboarding tells guests, too, that they can change them. */
export function ReminderPreferencesRoute() {
  return <NotificationSettingsController onBack={useBack()} />
}

export const CacheStorageRoute = learnerRoute(({ back }) => (
  <CacheStorageController onBack={back} />
))

export const LanguagePreferencesRoute = learnerRoute(({ app, learning, back }) => (
  <InterfaceLanguageController
    options={app.supportOptions}
    spaceId={learning.scopeId}
    onChanged={async (languageTag) => {
      await app.onboarding.rememberLanguage(languageTag)
      // The interface follows the account, which would turn it back to the language of before.
      await app.accountLearning.reread()
      void app.accountLearning.reload()
    }}
    onBack={back}
  />
))

export const AccountManagementRoute = learnerRoute(({ app, back }) => (
  <AccountManagementController onBack={back} onSignOut={() => void app.handleSignOut()} />
))

/** The appearance belongs to the device, so it needs nobody to be signed in. */
export function AppearanceController() {
  const choice = useAppearanceChoice()
  const back = useBack()
  if (!darkModeEnabled) return <Redirect href="/settings" />
  return <AppearancePage {...choice} onBack={back} />
}

function openDocument(document: SupportDocument): void {
  openSupportDocument(document).catch((error: unknown) =>
    debugFail('settings', 'support_document_open_failed', { document, reason: errorText(error) }),
  )
}

function openStrokeLicense(): void {
  inAppBrowser
    .openPage(kanaStrokeAttribution.license_url)
    .catch((error: unknown) =>
      debugFail('settings', 'kana_stroke_license_open_failed', { reason: errorText(error) }),
    )
}
