import type { MonitoringOptions } from './contract'

type Event = {
  message?: string
  extra?: Record<string, unknown>
  user?: object
  request?: object
  exception?: { values?: { value?: string }[] }
  breadcrumbs?: Breadcrumb[]
}
type Breadcrumb = { type?: string; category?: string; data?: Record<string, unknown> }

/** The last look at a report before it is sent. Errors that caused the reported one come along in it. */
export function prepareEvent<T extends Event>(
  event: T,
  { redact, user }: Pick<MonitoringOptions, 'redact' | 'user'>,
): T {
  for (const exception of event.exception?.values ?? []) {
    if (exception.value) exception.value = redact(exception.value)
  }
  if (event.message) event.message = redact(event.message)
  if (event.extra) event.extra = redactTexts(event.extra, redact)
  // On phones the native client has added its own by now.
  event.breadcrumbs = event.breadcrumbs?.flatMap(
    (breadcrumb) => prepareBreadcrumb(breadcrumb) ?? [],
  )
  // The address of a page, which may hold a sign-in code.
  delete event.request
  const current = user()
  if (current) event.user = { ...event.user, ...current }
  return event
}

/** The client has made plain data of limited depth out of the value by now. */
function redactTexts<T>(value: T, redact: MonitoringOptions['redact']): T {
  if (typeof value === 'string') return redact(value) as T
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map((item) => redactTexts(item, redact)) as T
  const fields = Object.entries(value).map(([name, item]) => [name, redactTexts(item, redact)])
  return Object.fromEntries(fields) as T
}

/** Requests have breadcrumbs of our own, without addresses; the console may hold anything. */
export function prepareBreadcrumb<T extends Breadcrumb>(breadcrumb: T): T | null {
  const { type, category, data } = breadcrumb
  if (type === 'http' || category === 'console') return null
  if (category !== 'navigation' || !data) return breadcrumb
  const paths = Object.entries(data).map(([name, value]) => [
    name,
    typeof value === 'string' ? value.replace(/[?#].*$/, '') : value,
  ])
  return { ...breadcrumb, data: Object.fromEntries(paths) }
}
