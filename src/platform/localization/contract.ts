export type Localization = {
  /** The languages that the learner set on the device, most preferred first, as BCP 47 tags. */
  preferredLocales(): readonly string[]
}
