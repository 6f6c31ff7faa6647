import { LocalizedError } from '@/lib/errors/errorMessage'

/** The IANA name of the zone that the device is set to. */
export function deviceTimeZone(): string {
  const { timeZone } = new Intl.DateTimeFormat().resolvedOptions()
  if (!timeZone) throw new LocalizedError('当前设备没有提供有效的 IANA 时区。')
  return timeZone
}
