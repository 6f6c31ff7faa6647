/** What the operators of the service decide, and tests change. */
export type AppSettings = {
  /** The share of traces that the monitoring keeps, from 0 to 1. */
  traceSampleRate: number
  /** The text of the AI terms that a learner has to accept. */
  aiConsentVersion: string
  /** There is no model here. A test can say what one would answer to a deep search. */
  deepSearchAnswer: object | null
  pronunciationVersion: string
  languages: CatalogLanguage[]
  updatePolicy: UpdatePolicy
}

type CatalogLanguage = {
  languageTag: string
  displayName: string
  messages?: Record<string, string>
  managed?: boolean
  supportRole?: string
}

type UpdatePolicy = {
  policyRevision: string
  latestVersion: string
  minSupportedVersion: string
  updateUrl: string
  [field: string]: unknown
}

const offered = { managed: true, supportRole: 'available' }

export const createAppSettings = (): AppSettings => ({
  traceSampleRate: 0.1,
  aiConsentVersion: '1',
  deepSearchAnswer: null,
  pronunciationVersion: 'local:1',
  languages: [
    { languageTag: 'zh-CN', displayName: '简体中文', ...offered },
    { languageTag: 'en', displayName: 'English', ...offered },
    { languageTag: 'zh-Hant', displayName: '繁體中文', ...offered },
  ],
  updatePolicy: {
    policyRevision: '1',
    latestVersion: '1.0.0',
    minSupportedVersion: '1.0.0',
    blockedVersions: [],
    latestNativeBuild: 0,
    minNativeBuild: 0,
    blockedNativeBuilds: [],
    activeRuntime: '',
    latestOtaRelease: 0,
    minOtaRelease: 0,
    updateUrl: '',
    releaseNotes: {},
    forceMessage: {},
    softPromptCooldownDays: 3,
  },
})
