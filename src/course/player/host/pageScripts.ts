import { COURSE_SESSION_HEADER } from '@/course/content/courseUrl'
import { COURSE_HOST_VERSION } from '@/course/model/courseHost'

// Scripts that the application runs in a course page. Each ends in `true`, which iOS wants to see.

export const COURSE_SESSION_PATH = '/course/session'

const VIEWPORT =
  'width=device-width, initial-scale=1, minimum-scale=1, maximum-scale=1, user-scalable=no, viewport-fit=cover'

/** Hands a record to the page, if it listens already. */
export const deliveryScript = (record: object): string =>
  `window.miveloCourseReceive && window.miveloCourseReceive(${asCode({ version: COURSE_HOST_VERSION, ...record })}); true`

/** Lets the page trade a new ticket for a new cookie. */
export function renewalScript(ticket: string): string {
  const request = {
    method: 'POST',
    headers: { [COURSE_SESSION_HEADER]: ticket },
    cache: 'no-store',
    credentials: 'same-origin',
  }
  return `window.fetch(${asCode(COURSE_SESSION_PATH)}, ${asCode(request)}).catch(() => {}); true`
}

/**
 * Keeps the page at one point to a pixel, which the bounds of a video beneath it rely on, and
 * reports scripts that fail.
 */
export const DOCUMENT_POLICY_SCRIPT = `(() => {
  if (window.miveloCourseDocumentPolicy) return
  window.miveloCourseDocumentPolicy = true
  const content = ${asCode(VIEWPORT)}
  const whenLoaded = (step) =>
    document.readyState === 'loading' ? document.addEventListener('DOMContentLoaded', step) : step()

  const lockViewport = () => {
    const meta = document.querySelector('meta[name="viewport"]')
    if (meta && meta.content !== content) meta.content = content
    return meta !== null
  }
  if (!lockViewport()) {
    const observer = new MutationObserver(() => lockViewport() && observer.disconnect())
    observer.observe(document, { childList: true, subtree: true })
    whenLoaded(() => {
      observer.disconnect()
      if (lockViewport()) return
      document.head.append(Object.assign(document.createElement('meta'), { name: 'viewport', content }))
    })
  }

  for (const name of ['gesturestart', 'gesturechange', 'gestureend']) {
    document.addEventListener(name, (event) => event.preventDefault(), { passive: false })
  }
  const allowOnlyPanning = () => { document.documentElement.style.touchAction = 'pan-x pan-y' }
  if (document.documentElement) allowOnlyPanning()
  else whenLoaded(allowOnlyPanning)

  window.addEventListener('error', ({ target, message, lineno }) => {
    if (target !== window && !(target instanceof HTMLScriptElement)) return
    window.ReactNativeWebView.postMessage(JSON.stringify({
      version: ${COURSE_HOST_VERSION},
      type: 'failure',
      message: String(message || '').slice(0, 200),
      tag: target === window ? 'window' : target.tagName || 'script',
      line: Number.isFinite(lineno) ? lineno : undefined,
    }))
  }, true)
})(); true`

/** JSON that is safe as a part of a script, also where the script is put into a document. */
function asCode(value: unknown): string {
  return JSON.stringify(value).replace(
    /[<\u2028\u2029]/g,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  )
}
