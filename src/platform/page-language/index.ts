import type { PageLanguage } from './contract'

/** A phone's screens have no page around them. */
export const pageLanguage: PageLanguage = { show: () => {} }
