// For the gallery and for tests.
import type { ReactNode } from 'react'
import { View } from 'react-native'
import type { StudyStatus, StudyWord } from '@/learning/study/reads/StudySnapshot'
import { unstudied } from '@/learning/study/reads/unstudied'
import type { LearningCenterHomeProps } from './home/LearningCenterHomeProps'

export const nothing = () => {}

const ROWS: [string, string, string, StudyStatus][] = [
  ['猫', 'ねこ', 'cat', 'pending'],
  ['りんご', 'りんご', 'apple', 'learned'],
  ['食べる', 'たべる', 'to eat', 'mastered'],
  [
    '取り扱い説明書',
    'とりあつかいせつめいしょ',
    'instruction manual; user’s guide that comes with a machine',
    'pending',
  ],
]

export const SAMPLE_WORDS: StudyWord[] = ROWS.map(([word, reading, meaning, status]) => ({
  ...unstudied({ id: word, word, reading, meaning }),
  status,
}))

export const SAMPLE_HOME: LearningCenterHomeProps = {
  active: false,
  tab: 'todo',
  words: SAMPLE_WORDS,
  counts: { todo: 2412, learning: 305, known: 1283 },
  books: [{ id: 'n5', title: 'JLPT N5' }],
  onTab: nothing,
  onManage: nothing,
  onFilters: nothing,
  onWord: nothing,
  onPlay: nothing,
}

/** Gives a whole page its room in the gallery. */
export const PageFrame = ({ children }: { children: ReactNode }) => (
  <View className="-mx-page h-[580px]">{children}</View>
)
