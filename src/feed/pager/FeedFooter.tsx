/*
 * Shows one line of status or a retry notice on an opaque ground. The ground comes last and covers
 * the whole parent, so the band needs its `z-10` to stay above it.
 */
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import { RetryNotice } from './RetryNotice'

export type FeedFooterProps = {
  /**
   * Left undefined, the band keeps its minimum height but says nothing.
   */
  moreStatus?: 'loading' | 'empty' | 'error'
  /**
   * Read only with the status `error`; without it a general message stands in.
   */
  moreError?: string
  onRetryMore?: () => void
}

/** A band behind the last page, which says why no other follows. */
export function FeedFooter({ moreStatus, moreError, onRetryMore }: FeedFooterProps) {
  useTranslation()
  return (
    <>
      <View className="z-10 min-h-16 justify-center px-page pt-3 pb-6">
        {moreStatus === 'error' && (
          <RetryNotice message={moreError ?? t('加载失败，请重试')} onRetry={onRetryMore} />
        )}
        {(moreStatus === 'empty' || moreStatus === 'loading') && (
          <Text typography="detail" className="text-center text-ink-secondary">
            {moreStatus === 'empty' ? t('暂时没有更多内容') : t('加载中…')}
          </Text>
        )}
      </View>
      <View className="absolute inset-0 bg-canvas" />
    </>
  )
}
