import { t } from '@/i18n/translator'

export const MINUTE_MS = 60_000

/** Seconds never round up: nobody is told of a minute that they haven't studied. */
export function listenedParts(ms: number): { hours: number; minutes: number } {
  const minutes = Number.isFinite(ms) && ms > 0 ? Math.floor(ms / MINUTE_MS) : 0
  return { hours: Math.floor(minutes / 60), minutes: minutes % 60 }
}

export function listeningLabel(ms: number): string {
  if (ms > 0 && ms < MINUTE_MS) return t('不足 1 分钟')
  const { hours, minutes } = listenedParts(ms)
  if (hours === 0) return t('{{minutes}} 分钟', { minutes })
  if (minutes === 0) return t('{{hours}} 小时', { hours })
  return t('{{hours}} 小时 {{minutes}} 分', { hours, minutes })
}
