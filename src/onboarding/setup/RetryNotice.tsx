/*
 * Shows an error with a retry button, or nothing when the error is null, undefined or empty.
 */
import { t, useTranslation } from '@/i18n/translator'
import { InlineNotice } from '@/ui/notices/notices'

export function RetryNotice({ error, onRetry }: { error?: string | null; onRetry: () => void }) {
  // Must stay above the early return, because hooks have to run in the same order on every render.
  useTranslation()
  if (!error) return null
  return <InlineNotice action={{ label: t('重试'), onPress: onRetry }}>{error}</InlineNotice>
}
