import { LocalizedError } from '@/lib/errors/errorMessage'

/** The IANA name of a zone as the platform spells it, from what the learner has typed. */
export function normalizeTimeZone(text: string): string {
  const timeZone = text.trim()
  if (!timeZone) throw new LocalizedError('请输入 IANA 时区，例如 Asia/Shanghai。')
  const known = resolve(timeZone)
  // Some engines also take an offset such as "+08:00", which others couldn't read back.
  if (!known || /^[+-]/.test(known)) {
    throw new LocalizedError('时区无效，请使用 IANA 名称，例如 Asia/Shanghai。')
  }
  return known
}

function resolve(timeZone: string): string | undefined {
  try {
    return new Intl.DateTimeFormat('en', { timeZone }).resolvedOptions().timeZone
  } catch {
    return undefined
  }
}
