/*
 * Builds gallery states for the settings screens: an exported record maps the name of a state to a
 * function that renders one component with fixed props. Three helpers supply a full set of props
 * inside a box of fixed height and spread the overrides of a state last, so that a state names
 * just what differs. The handlers do nothing, so a press changes nothing here. The learning and
 * notification pages have one state each and are written out without a helper.
 */
import { View } from 'react-native'
import { INTERFACE_LANGUAGES } from '@/i18n/languages'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { AccountSettings, type AccountSettingsProps } from './AccountSettings'
import { AppearancePage, type AppearancePageProps } from './AppearancePage'
import { InterfaceLanguage, type InterfaceLanguageProps } from './forms/InterfaceLanguage'
import { LearningPreferences } from './LearningPreferences'
import { NotificationSettingsScreen } from './reminders/NotificationSettingsScreen'

/**
 * It takes no arguments and returns nothing, so it fits callbacks of whatever parameters.
 */
const nothing = () => {}

/**
 * Call it with a height and overrides to get the render function. The overrides come as a function
 * so that the `t` calls inside them run when the state is rendered and not when the module loads.
 * They are spread after the defaults and therefore win.
 */
const settings = (height: number, state: () => Partial<AccountSettingsProps>) => () => (
  <View className="-mx-page" style={{ height }}>
    <AccountSettings
      email="fox@example.com"
      interfaceLanguage="简体中文"
      appearance="light"
      onAccountManagement={nothing}
      onPreferences={nothing}
      onReminders={nothing}
      onResources={nothing}
      onInterfaceLanguage={nothing}
      onAppearance={nothing}
      storageBytes={48_000_000}
      aiConsent={false}
      onStorage={nothing}
      onAiConsent={nothing}
      onOpenDocument={nothing}
      onSignOut={nothing}
      onBack={nothing}
      {...state()}
    />
  </View>
)
/**
 * What the update rows share. A state adds its own value and replaces what differs, such as the
 * tone or the error; `as const` keeps the tone a literal type instead of a plain string.
 */
const update = {
  tone: 'default',
  busy: false,
  error: null,
  onPress: nothing,
  onRetry: nothing,
} as const

/**
 * The signing-out state passes undefined on purpose: a spread copies a key whose value is
 * undefined, so it removes the default handler, while leaving the key out would keep it.
 */
export const accountSettingsStates: ComponentStates = {
  name: 'AccountSettings',
  ground: 'sheet',
  states: {
    'a newer version': settings(1240, () => ({
      appearance: 'dark',
      updateStatus: {
        ...update,
        value: t('发现新版 {{version}}', { version: '1.5.0 (61)' }),
        tone: 'highlight',
      },
    })),
    'no answer about updates': settings(1360, () => ({
      updateStatus: {
        ...update,
        value: '1.4.0 (57) · #3',
        error: t('暂时无法检查更新，请确认网络连接后重试。'),
      },
    })),
    'signing out, with the least there can be': settings(860, () => ({
      signingOut: true,
      onReminders: undefined,
      onAppearance: undefined,
      onOpenDocument: undefined,
    })),
    'nobody signed in': settings(300, () => ({ onSignIn: nothing })),
  },
}

/**
 * Same pattern as for the account settings, with one height for all of its states. `changed` is on
 * by default, as if the learner had just picked a language that isn't stored yet.
 */
const language = (state: () => Partial<InterfaceLanguageProps>) => () => (
  <View className="-mx-page h-[420px]">
    <InterfaceLanguage
      options={INTERFACE_LANGUAGES}
      language="zh-Hant"
      busy={false}
      loading={false}
      changed
      error={null}
      onSelect={nothing}
      onSave={nothing}
      onBack={nothing}
      onRetry={nothing}
      {...state()}
    />
  </View>
)

/**
 * Loading also empties the language, because the form falls back to an empty string while it has
 * neither a draft nor a stored choice.
 */
export const interfaceLanguageStates: ComponentStates = {
  name: 'InterfaceLanguage',
  ground: 'sheet',
  states: {
    'another one chosen': language(() => ({})),
    saving: language(() => ({ busy: true })),
    loading: language(() => ({ loading: true, language: '' })),
    'not saved': language(() => ({ error: t('无法保存账号语言偏好。') })),
  },
}

/**
 * Takes a plain object and not a function: no override here calls `t`, so nothing has to wait for
 * the render.
 */
const appearance = (state: Partial<AppearancePageProps>) => () => (
  <View className="-mx-page h-[260px]">
    <AppearancePage
      appearance="light"
      saving={false}
      failed={false}
      onChoose={nothing}
      onBack={nothing}
      {...state}
    />
  </View>
)

/**
 * Saving and failed are not combined, as useAppearanceChoice derives both from a single status.
 */
export const appearanceStates: ComponentStates = {
  name: 'AppearancePage',
  ground: 'sheet',
  states: {
    chosen: appearance({}),
    saving: appearance({ appearance: 'dark', saving: true }),
    'not saved': appearance({ failed: true }),
  },
}

export const learningPreferencesStates: ComponentStates = {
  name: 'LearningPreferences',
  ground: 'sheet',
  states: {
    'all there is': () => (
      <View className="-mx-page h-[320px]">
        <LearningPreferences
          showKanaStrokes
          onKanaStrokes={nothing}
          onDailyTarget={nothing}
          onTimeZone={nothing}
          onBack={nothing}
        />
      </View>
    ),
  },
}

/**
 * The daily reminder is switched on while `available` is false, which shows how a stored choice
 * looks on a device that can't carry it out.
 */
export const notificationSettingsStates: ComponentStates = {
  name: 'NotificationSettings',
  ground: 'sheet',
  states: {
    'where the device has no reminders': () => (
      <View className="-mx-page h-[440px]">
        <NotificationSettingsScreen
          dailyEnabled
          dailyTime="20:00"
          streakEnabled={false}
          available={false}
          onToggleDaily={nothing}
          onChangeTime={nothing}
          onToggleStreak={nothing}
          onBack={nothing}
        />
      </View>
    ),
  },
}
