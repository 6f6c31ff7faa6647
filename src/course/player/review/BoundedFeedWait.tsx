import type { ReactNode } from 'react'
import { View } from 'react-native'
import { ClipAwaitingCanvas } from '@/feed/pager/ClipAwaitingCanvas'
import { FeedControls, FeedLayoutProvider } from '@/feed/pager/FeedLayout'
import { t, useTranslation } from '@/i18n/translator'
import { COURSE_FEED_LAYOUT } from '@/ui/clip-geometry/coursePresentation'
import { CourseAction } from '@/ui/CourseActionButton'
import { Text } from '@/ui/Text'

/** Until a review has its pages. With `onRetry`, getting them has failed. */
export function BoundedFeedWait({ header, onRetry }: { header?: ReactNode; onRetry?(): void }) {
  useTranslation()
  // One `Text` serves both messages, so its polite live region stays mounted and can announce the
  // change from waiting to failure.
  return (
    <FeedLayoutProvider>
      <View className="flex-1 bg-canvas">
        <ClipAwaitingCanvas active={false} />
        <View className="absolute inset-x-0 bottom-0 gap-3 bg-canvas p-4">
          <Text typography="label" aria-live="polite" className="text-center text-ink-secondary">
            {onRetry ? t('暂时无法准备复习') : t('正在准备复习')}
          </Text>
          {onRetry && (
            <CourseAction testID="bounded-feed-load-retry" label={t('重试')} onPress={onRetry} />
          )}
        </View>
        <FeedControls>
          <View
            className="pointer-events-box-none items-center"
            style={{ paddingTop: COURSE_FEED_LAYOUT.top }}
          >
            {header}
          </View>
        </FeedControls>
      </View>
    </FeedLayoutProvider>
  )
}

/** The lesson is no longer in the catalog. */
export function BoundedFeedMissing({ onLeave }: { onLeave(): void }) {
  useTranslation()
  return (
    <View className="flex-1 justify-center gap-6 px-6">
      <Text typography="label" className="text-center">
        {t('暂时无法准备复习')}
      </Text>
      <CourseAction testID="bounded-feed-missing-exit" label={t('确认退出')} onPress={onLeave} />
    </View>
  )
}
