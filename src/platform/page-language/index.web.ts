import type { PageLanguage } from './contract'

export const pageLanguage: PageLanguage = {
  show(tag) {
    if (typeof document !== 'undefined') document.documentElement.lang = tag
  },
}
