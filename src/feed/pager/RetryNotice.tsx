/*
 * Shows a message as an inline notice, with a retry action only when `onRetry` is given.
 */
import { t, useTranslation } from '@/i18n/translator'
import { InlineNotice } from '@/ui/notices/notices'

export function RetryNotice({ message, onRetry }: { message: string; onRetry?: () => void }) {
  useTranslation()
  return (
    <InlineNotice action={onRetry && { label: t('重试'), onPress: onRetry }}>
      {message}
    </InlineNotice>
  )
}
