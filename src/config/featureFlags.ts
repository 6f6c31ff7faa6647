/** Switches that are decided when the application is built. */
export const LOCAL_FEATURE_FLAGS = {
  'english.enabled': true,
  'traditionalChinese.enabled': true,
  'darkMode.enabled': false,
} as const

export type FeatureFlag = keyof typeof LOCAL_FEATURE_FLAGS

/** Answers from the table alone; nothing is fetched and nothing is reported. */
export const featureFlags = {
  isFeatureEnabled: (flag: FeatureFlag): boolean => LOCAL_FEATURE_FLAGS[flag],
}
