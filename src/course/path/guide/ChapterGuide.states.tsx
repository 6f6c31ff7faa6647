/*
 * Builds gallery examples of the chapter guide from fixed data, without queries or sound. One
 * factory supplies a full set of props, and each state passes its own lessons and the few props it
 * changes.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { courseSubject } from '../artwork/courseArtwork'
import { ChapterGuide } from './ChapterGuide'
import type { ChapterGuideProps, GuideLesson } from './ChapterGuideProps'

/**
 * Stands in for each callback, so presses in the gallery change nothing.
 */
const nothing = () => {}

/**
 * The first phrase has a reading equal to its text, so the reading is left out. The second shows
 * its reading on a line of its own.
 */
const greetings: GuideLesson = {
  id: 'greetings',
  state: {
    kind: 'ready',
    note: 'は is read “wa” here.',
    targets: [
      { text: 'こんにちは', reading: 'こんにちは', meaning: 'Hello', speech: { kana: 'こ' } },
      { text: '学生', reading: 'がくせい', meaning: 'student', speech: { kana: 'が' } },
    ],
  },
}

/**
 * Returns a render function, not an element, so `t` runs when the state is drawn. `change` is
 * spread last and therefore wins over the defaults.
 */
const guide =
  (lessons: GuideLesson[], change: Partial<ChapterGuideProps> = {}) =>
  () => (
    <View className="-mx-page h-[760px]">
      <ChapterGuide
        title={t('打招呼与介绍家人')}
        eyebrow="Greetings"
        artwork={courseSubject({ artworkId: 'basic-1-greetings' })}
        samples={lessons.slice(0, 1)}
        nodes={[
          { id: 'hello', title: 'Hello', expanded: true, lessons },
          {
            id: 'family',
            title: 'My family',
            expanded: false,
            lessons: [{ id: 'family', state: { kind: 'pending' } }],
          },
        ]}
        audioError={false}
        onPlay={nothing}
        onToggle={nothing}
        onRetryLesson={nothing}
        onClose={nothing}
        {...change}
      />
    </View>
  )

/**
 * The playing key is made of node id, lesson id and position, so `hello/greetings/1` lights the
 * second phrase, 学生, in the unfolded node.
 */
export const chapterGuideStates: ComponentStates = {
  name: 'ChapterGuide',
  states: {
    playing: guide([greetings], { playingKey: 'hello/greetings/1' }),
    'failed, loading, and without sound': guide(
      [
        { id: 'a', state: { kind: 'error' } },
        { id: 'b', state: { kind: 'loading' } },
      ],
      { audioError: true },
    ),
    'for a guest': guide([{ id: 'a', state: { kind: 'signIn' } }]),
  },
}
