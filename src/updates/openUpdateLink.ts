import { debugFail } from '@/lib/telemetry/debugLog'
import { clipboard } from '@/platform/clipboard'
import { links } from '@/platform/links'
import { GOOGLE_PLAY_HOST } from './updateLinks'

const MARKET_DETAILS = 'market://details?'

/** False when nothing could be opened; the caller then offers to copy the link. */
export async function openNativeUpdateUrl(link: string): Promise<boolean> {
  const url = securedUrl(link)
  if (!url) return false
  const candidates = [url]
  // A phone without the store application still has a browser.
  if (url.toLowerCase().startsWith(MARKET_DETAILS)) {
    const query = url.slice(MARKET_DETAILS.length)
    candidates.push(`https://${GOOGLE_PLAY_HOST}/store/apps/details?${query}`)
  }
  let failure: unknown
  for (const candidate of candidates) {
    try {
      await links.open(candidate)
      return true
    } catch (error) {
      failure = error
    }
  }
  debugFail('startup', 'native_update_open_url_failed', { url: candidates.at(-1), error: failure })
  return false
}

export async function copyNativeUpdateUrl(link: string): Promise<void> {
  const url = securedUrl(link)
  if (url) await clipboard.copy(url)
}

/** What comes over http can be exchanged on its way, and it may be a package to install. */
const securedUrl = (link: string) => link.trim().replace(/^http:/i, 'https:')
