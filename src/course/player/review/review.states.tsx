import { FeedLayoutProvider } from '@/feed/pager/FeedLayout'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { BoundedExpressionPage } from './BoundedExpressionPage'
import { BoundedFeedCompletion } from './BoundedFeedCompletion'
import { BoundedFeedMissing, BoundedFeedWait } from './BoundedFeedWait'
import { expressionCard } from './lessonReviewItems'

const nothing = () => {}

const expression = (text: string, reading: string, meaning: string, error?: string) => (
  <FeedLayoutProvider>
    <BoundedExpressionPage
      card={expressionCard({ id: 'expr-0', text, reading, meaning, speech: { text } })}
      error={error}
      onPlay={nothing}
    />
  </FeedLayoutProvider>
)

export const lessonReviewStates: ComponentStates = {
  name: 'LessonReview',
  states: {
    loading: () => <BoundedFeedWait />,
    failed: () => <BoundedFeedWait onRetry={nothing} />,
    'the lesson is gone': () => <BoundedFeedMissing onLeave={nothing} />,
    'a word': () => expression('学生', 'がくせい', 'student'),
    'a sentence that has no sound': () =>
      expression(
        '母は先生です。',
        'はははせんせいです。',
        'My mother is a teacher.',
        t('发音暂不可用，请重试'),
      ),
    done: () => (
      <FeedLayoutProvider>
        <BoundedFeedCompletion title="Say who you are" disabled={false} onContinue={nothing} />
      </FeedLayoutProvider>
    ),
  },
}
