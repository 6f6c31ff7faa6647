/*
 * Lists gallery states for the learning page, the grid of saved clips and the art behind the
 * profile header. Small builders fill in the props that a state doesn't care about, and each state
 * names just its differences. The learners come from the fixture that the tests use too.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { useActiveTheme } from '@/ui/theme/activeTheme'
import { MyLearning, type MyLearningProps } from './MyLearning'
import { newLearner, seasonedLearner } from './profile.fixture'
import { SavedGrid, type SavedGridProps } from './saved/SavedGrid'
import { ProfileHeaderArt } from './scenery/ProfileHeaderArt'
import { profileSceneryAt } from './scenery/profileSceneryAt'

const nothing = () => {}
/**
 * Null stands for a figure that isn't known, which the page shows apart from a zero. The loading
 * state and the guest both start from it.
 */
const UNREAD = { studyTime: null, growth: null, mastered: null, streakCount: null }

const Wide = ({ children }: { children: ReactNode }) => <View className="-mx-page">{children}</View>

/**
 * The learner is made when the state is drawn, not when this module loads. The changes are spread
 * last, so they win over the learner and over active.
 */
const page = (props: () => MyLearningProps, change?: Partial<MyLearningProps>) => () => (
  <Wide>
    <MyLearning active={false} {...props()} {...change} />
  </Wide>
)

export const myLearningStates: ComponentStates = {
  name: 'MyLearning',
  ground: 'sheet',
  states: {
    'after ten weeks': page(seasonedLearner),
    'a new account': page(newLearner),
    'growth failed': page(seasonedLearner, {
      growth: null,
      studyTimeError: true,
      onRefreshStudyTime: nothing,
    }),
    loading: page(newLearner, UNREAD),
    'a guest': page(newLearner, { ...UNREAD, onSignIn: nothing }),
  },
}

/**
 * Starts from an empty grid that is neither loading nor failed, so a state has to ask for either.
 */
const grid = (props: Partial<SavedGridProps>) => () => (
  <Wide>
    <SavedGrid
      active
      items={[]}
      empty="…"
      guest={false}
      loading={false}
      error={false}
      revision={0}
      onOpen={nothing}
      onRetry={nothing}
      {...props}
    />
  </Wide>
)

/**
 * The second state shows an error above clips that are still there. One clip has no poster
 * address; the other has a data address with no image in it, which can't be drawn.
 */
export const savedGridStates: ComponentStates = {
  name: 'SavedGrid',
  ground: 'sheet',
  states: {
    loading: grid({ loading: true }),
    'failed, with a missing and a broken poster': grid({
      error: true,
      items: [
        { id: 'missing', title: '猫が好きです。', detail: '' },
        { id: 'broken', title: '毎朝、パンを食べます。', detail: '', posterUrl: 'data:image/png,' },
      ],
    }),
  },
}

function Scene({ time }: { time: string }) {
  // A date and time without an offset is read as local time, so 06:00 is six in the morning
  // wherever the gallery runs.
  const scenery = { scene: profileSceneryAt(new Date(`2026-09-09T${time}`)), visible: false }
  return (
    <View className="-mx-page overflow-hidden pt-28 pb-6">
      <View className="h-[176px]">
        <ProfileHeaderArt
          scenery={scenery}
          dark={useActiveTheme() === 'dark'}
          height={176}
          skyOverscan={112}
        />
      </View>
    </View>
  )
}

export const profileHeaderArtStates: ComponentStates = {
  name: 'ProfileHeaderArt',
  ground: 'sheet',
  states: Object.fromEntries(
    ['00:00', '06:00', '12:00', '18:00'].map((time) => [
      `${time}, pulled down`,
      () => <Scene time={time} />,
    ]),
  ),
}
