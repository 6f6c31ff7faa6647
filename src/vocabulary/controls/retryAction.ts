import { t } from '@/i18n/translator'

/** The action of an error notice, where there is something to try again. */
export const retryAction = (onRetry?: () => void) =>
  onRetry && { label: t('重试'), onPress: () => onRetry() }
