import type { EarlyStorage } from './contract'

// The bundler names each script after what is in it. Those of later screens aren't in the page yet.
const BUILD = `${[...document.scripts].map(({ src }) => src).join()}\n`
const startedByLink = location.pathname !== '/' || location.search !== ''

export const earlyStorage: EarlyStorage = {
  firstVisit: (globalThis as { firstVisit?: boolean }).firstVisit === true, // told by the page
  getItem(key) {
    const item = startedByLink ? null : localStorage.getItem(key)
    return item?.startsWith(BUILD) ? item.slice(BUILD.length) : null
  },
  setItem(key, text) {
    try {
      localStorage.setItem(key, BUILD + text)
    } catch {
      localStorage.removeItem(key) // it is full, and what it held is old now
    }
  },
  removeItem: (key) => localStorage.removeItem(key),
}
