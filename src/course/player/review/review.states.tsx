/*
 * Lists the looks of a lesson review for the component gallery, each as a function that renders
 * one state from fixed data. All of them go through `page` for their frame, and the expression
 * pages also through `expressionCard`, so they show a card built the way a lesson item's is. The
 * callbacks do nothing.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { FeedLayoutProvider } from '@/feed/pager/FeedLayout'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { BoundedExpressionPage } from './BoundedExpressionPage'
import { BoundedFeedCompletion } from './BoundedFeedCompletion'
import { BoundedFeedMissing, BoundedFeedWait } from './BoundedFeedWait'
import { expressionCard } from './lessonReviewItems'

const nothing = () => {}

/**
 * The waiting and missing screens stretch with `flex-1`, so the frame has to give them a height.
 */
const page = (content: ReactNode) => (
  <View className="-mx-page h-[560px]">
    <FeedLayoutProvider>{content}</FeedLayoutProvider>
  </View>
)

function expression(item: { text: string; reading: string; meaning: string }, error?: string) {
  // Speech with a text and no `uri` still gives the card an audio material, in the state with an
  // error too.
  const card = expressionCard({ id: 'expr-0', ...item, speech: { text: item.text } })
  return page(<BoundedExpressionPage card={card} error={error} onPlay={nothing} />)
}

export const lessonReviewStates: ComponentStates = {
  name: 'LessonReview',
  states: {
    loading: () => page(<BoundedFeedWait />),
    failed: () => page(<BoundedFeedWait onRetry={nothing} />),
    'the lesson is gone': () => page(<BoundedFeedMissing onLeave={nothing} />),
    'a word': () => expression({ text: '学生', reading: 'がくせい', meaning: 'student' }),
    'a sentence that has no sound': () =>
      expression(
        {
          text: '宿題を忘れないでください。',
          reading: 'しゅくだいをわすれないでください。',
          meaning: 'Please don’t forget your homework.',
        },
        t('发音暂不可用，请重试'),
      ),
    done: () =>
      page(<BoundedFeedCompletion title="Say who you are" disabled={false} onContinue={nothing} />),
  },
}
