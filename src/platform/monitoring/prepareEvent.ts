import type { MonitoringOptions } from './contract'

type Event = {
  user?: object
  exception?: { values?: { value?: string }[] }
}

/** The last look at a report before it is sent. Errors that caused the reported one come along in it. */
export function prepareEvent<T extends Event>(
  event: T,
  { redact, user }: Pick<MonitoringOptions, 'redact' | 'user'>,
): T {
  for (const exception of event.exception?.values ?? []) {
    if (exception.value) exception.value = redact(exception.value)
  }
  const current = user()
  if (current) event.user = { ...event.user, ...current }
  return event
}
