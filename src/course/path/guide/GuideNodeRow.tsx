/*
 * Renders one node as a pressable title row and, while it is expanded, the content of its lessons
 * below. It keeps no state: `node.expanded` comes from the parent and a press only calls
 * `onToggle`. Each lesson ends either in phrases and a note or in a notice that says why there are
 * none.
 */
import { Pressable, View } from 'react-native'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { GuideLesson, GuideNode, GuidePlayback } from './ChapterGuideProps'
import { LessonNotice } from './LessonNotice'
import { Phrase } from './Phrase'

/**
 * `onToggle` is already bound to this node, while `onRetryLesson` still needs the id of the lesson
 * that failed.
 */
type GuideNodeRowProps = {
  node: GuideNode
  playback: GuidePlayback
  onToggle: () => void
  onRetryLesson: (lessonId: string) => void
}

/** A node's title, which unfolds to what its lessons teach. */
export function GuideNodeRow(props: GuideNodeRowProps) {
  const { title, expanded, lessons } = props.node
  const total = lessons.length
  // `every` is also true for an empty list, so a node without lessons is marked as not made yet
  // and doesn't show a count of 0. One lesson in another state is enough to bring the count back,
  // and that count includes the pending ones.
  const isPending = lessons.every(({ state }) => state.kind === 'pending')
  return (
    <>
      <Pressable
        role="button"
        aria-expanded={expanded}
        onPress={props.onToggle}
        className="min-h-13 flex-row items-center gap-2 px-4 py-3 active:bg-fill"
      >
        <Text typography="body" weight="semibold" className="flex-1">
          {title}
        </Text>
        <Text typography="caption" className="text-ink-secondary">
          {isPending ? t('待制作') : t('{{total}} 节', { total, count: total })}
        </Text>
        <BrandIcon
          name={expanded ? 'nav.chevron-up' : 'nav.chevron-down'}
          size={nativeVisualTokens.settingsCell.accessoryIconSize}
          className="text-ink-tertiary"
          aria-hidden
        />
      </Pressable>
      {expanded &&
        lessons.map((lesson, index) => (
          <View key={lesson.id} className="gap-3 px-3 pb-4">
            {total > 1 && (
              <Text typography="detail" weight="semibold" className="px-1 text-ink-secondary">
                {t('第 {{number}} 节', { number: index + 1 })}
              </Text>
            )}
            <LessonContent {...props} lesson={lesson} />
          </View>
        ))}
    </>
  )
}

/**
 * Phrase keys are built from node, lesson and position: the second phrase of lesson `greetings` in
 * node `hello` is `hello/greetings/1`. The node id keeps a lesson that stands under two nodes from
 * lighting up in both.
 */
function LessonContent({
  node,
  lesson,
  playback,
  onRetryLesson,
}: GuideNodeRowProps & { lesson: GuideLesson }) {
  const { id, state } = lesson
  // A ready lesson with neither phrases nor a note gets the notice for `ready`; a note alone is
  // enough to be shown. This check also narrows the type, so `targets` and `note` can be read
  // below it.
  if (state.kind !== 'ready' || (state.targets.length === 0 && !state.note)) {
    return <LessonNotice kind={state.kind} onRetry={() => onRetryLesson(id)} />
  }
  return (
    <>
      {state.targets.map((target, index) => (
        <Phrase
          key={index}
          phraseKey={`${node.id}/${id}/${index}`}
          target={target}
          playback={playback}
        />
      ))}
      {Boolean(state.note) && (
        <Text typography="detail" className="px-1 text-ink-secondary">
          {state.note}
        </Text>
      )}
    </>
  )
}
