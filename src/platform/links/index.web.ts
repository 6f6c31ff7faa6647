import type { Links } from './contract'

export const links: Links = {
  async open(url) {
    // A browser shows an empty page for a store link, and says nothing.
    const page = /^https?:/i.test(url) ? window.open(url, '_blank') : null
    if (!page) throw new Error('The browser did not open the page.')
    page.opener = null
  },
}
