/*
 * Draws the closing page of a review: a heading, the title it is given and one button. It holds no
 * state; the parent decides when the button can be pressed and what it does.
 */
import { View } from 'react-native'
import { FeedControls } from '@/feed/pager/FeedLayout'
import { t, useTranslation } from '@/i18n/translator'
import { CourseAction } from '@/ui/CourseActionButton'
import { Text } from '@/ui/Text'

/**
 * The side padding lies outside the maximum width: a window 400 wide leaves 352 for the content.
 * `titleGap` is a margin on top of the column's own gap, so the button sits 24 + 8 = 32 below the
 * title.
 */
export const COURSE_COMPLETION = {
  side: 24,
  bottom: 24,
  maxWidth: 560,
  lessonGap: 8,
  titleGap: 24,
} as const

type BoundedFeedCompletionProps = { title: string; disabled: boolean; onContinue(): void }

/** The last page of a lesson's review. */
export function BoundedFeedCompletion({ title, disabled, onContinue }: BoundedFeedCompletionProps) {
  useTranslation()
  const { side, bottom, maxWidth, lessonGap, titleGap } = COURSE_COMPLETION
  return (
    <FeedControls>
      <View
        testID="bounded-feed-complete"
        className="flex-1 items-center justify-center bg-sheet"
        style={{ paddingHorizontal: side, paddingBottom: bottom }}
      >
        <View className="w-full" style={{ maxWidth, gap: lessonGap }}>
          <Text role="heading" typography="heading" weight="bold" className="text-center">
            {t('复习完成')}
          </Text>
          <Text typography="label" className="text-center text-ink-secondary">
            {title}
          </Text>
          <View style={{ marginTop: titleGap }}>
            <CourseAction
              testID="bounded-feed-done"
              label={t('继续')}
              disabled={disabled}
              onPress={onContinue}
            />
          </View>
        </View>
      </View>
    </FeedControls>
  )
}
