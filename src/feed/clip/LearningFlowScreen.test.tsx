// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, expect, it, vi } from 'vitest'
import { FeedLayoutProvider } from '@/feed/pager/FeedLayout'
import { t } from '@/i18n/translator'
import { PlaybackWindowConflictError } from '@/lib/actions/playbackWindow'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { mountedSurfaces } from '@/platform/clip-surface/index.node'
import * as actions from '@/feed/actions/StepUtilityActions'
import * as editor from '@/playback/editor/PlaybackWindowEditor'
import * as panel from '@/playback/subtitles/PlaybackSubtitlePanel'
import { LearningFlowScreen } from './LearningFlowScreen'
import type { LearningFlowScreenProps } from './LearningFlowScreenProps'
import { sampleStep } from './sampleStep.fixture'

vi.mock('expo-router', () => ({}))
vi.mock('@/ui/toasts/statusToasts', () => ({ usePresentNotice: () => undefined }))

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

const surface = () => mountedSurfaces()[0]!
const button = (name: string) => screen.queryByRole('button', { name })

/** The sheet and the editor have tests of their own: here they only show what they are handed. */
function open(first: Partial<LearningFlowScreenProps> = {}) {
  const rail = vi.spyOn(actions, 'StepUtilityActions').mockReturnValue(<></>)
  const dock = vi.spyOn(editor, 'PlaybackWindowEditor').mockReturnValue(<></>)
  const subtitles = vi.spyOn(panel, 'PlaybackSubtitlePanel')
  const step = sampleStep()
  const page = (change: Partial<LearningFlowScreenProps> = {}) => (
    <QueryClientProvider client={getSessionQueryClient()}>
      <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
        <FeedLayoutProvider>
          <LearningFlowScreen
            step={step}
            spaceId=""
            onPlaybackEnded={() => {}}
            onPlaybackError={() => {}}
            onConfirmMastery={async () => {}}
            {...first}
            {...change}
          />
        </FeedLayoutProvider>
      </SafeAreaInsetsContext>
    </QueryClientProvider>
  )
  const { rerender, unmount } = render(page())
  return {
    change: (change: Partial<LearningFlowScreenProps>) => rerender(page(change)),
    unmount,
    rail: () => rail.mock.lastCall![0],
    editor: () => dock.mock.lastCall![0],
    subtitles: () => subtitles.mock.lastCall![0],
    drawings: () => rail.mock.calls.length,
  }
}

const MANAGER = {
  canReviseWindow: true,
  onPreviewWindow: async () => {},
  onWindowSaved: async () => {},
}
/** The clip lies at 61.5 s of its film, and is delivered as an excerpt in which it begins at 0.2 s. */
const EXCERPT = {
  step: sampleStep({ playbackStartMs: 61_500, playbackEndMs: 64_000 }),
  playbackWindow: { startMs: 200, endMs: 2700 },
}

it('pauses before the sheet has opened, and reports every overlay until it leaves', () => {
  const onOverlayVisibilityChange = vi.fn()
  const { rail, unmount } = open({ onOverlayVisibilityChange })
  fireEvent.click(button(t('更多'))!)
  expect([surface().paused, rail().moreRequest]).toEqual([true, 1])
  expect(onOverlayVisibilityChange).toHaveBeenLastCalledWith(true)
  unmount()
  expect(onOverlayVisibilityChange).toHaveBeenLastCalledWith(false)
})

it("lights the subtitles by the transcript's time, without drawing the page again", () => {
  const step = sampleStep({ playbackStartMs: 500 })
  const { subtitles, drawings } = open({ step, playbackWindow: { startMs: 0, endMs: 2500 } })
  expect(surface().configuration).toMatchObject({ startMs: 0, endMs: 2500 })
  const before = drawings()
  act(() => surface().onPosition?.({ positionMs: 900 }))
  expect(subtitles().playback.getSnapshot()).toEqual([])
  act(() => surface().onPosition?.({ positionMs: 1100 }))
  expect(subtitles().playback.getSnapshot()).not.toEqual([])
  expect(drawings()).toBe(before)
})

it('plays on under the editor, with subtitles although they are switched off', () => {
  const { rail, subtitles, editor, change } = open(MANAGER)
  act(() => rail().onSubtitleModeChange?.('none'))
  act(() => rail().onEditWindow?.())
  expect([surface().paused, subtitles().mode, rail().subtitleMode]).toEqual([
    false,
    'bilingual',
    'none',
  ])
  act(() => editor().onPause())
  expect(surface().paused).toBe(true)
  change({ step: sampleStep({ clipId: 'another' }) })
  expect([screen.queryByTestId('playback-window-dock'), subtitles().mode]).toEqual([null, 'none'])
})

it("edits an excerpt in its own time, and saves in the clip's", async () => {
  const held = { startMs: 61_400, endMs: 63_000 } as PlaybackWindowConflictError['current']
  const onWindowSaved = vi.fn(() => Promise.reject(new PlaybackWindowConflictError(held)))
  const { rail, editor } = open({ ...MANAGER, ...EXCERPT, onWindowSaved })
  act(() => rail().onEditWindow?.())
  expect(editor()).toMatchObject({ startMs: 200, endMs: 2700 })
  await expect(editor().onCommit(300, 2600, 200, 2700)).rejects.toMatchObject({
    current: { startMs: 100, endMs: 1700 },
  })
  expect(onWindowSaved).toHaveBeenCalledWith(61_600, 63_900, 61_500, 64_000)
})

it('asks a guest for an account instead of looking a word up', () => {
  const onRequireAccount = vi.fn()
  open({ onRequireAccount })
  fireEvent.click(screen.getByText('今日'))
  expect([onRequireAccount.mock.calls.length, surface().paused]).toEqual([1, false])
})

it('offers no lookup in a stale line, and shows no line whose text is stale', () => {
  const { subtitles, change } = open({ staleResources: ['gloss:1'] })
  expect(subtitles().onSelect).toBeUndefined()
  change({ staleResources: ['subtitle:target:1'] })
  expect(screen.queryByTestId('subtitle-card')).toBeNull()
})

const mediaError = new Error()
const onRetryMedia = () => {}
it.each([
  { props: { mediaError }, shows: 'clip-stage', retry: false },
  { props: { mediaError, onRetryMedia }, shows: 'clip-stage', retry: true },
  { props: { contentWithdrawn: true, mediaError }, shows: 'clip-loading-skeleton', retry: false },
  {
    props: { contentWithdrawn: true, mediaError, onRetryMedia },
    shows: 'error-page',
    retry: false,
  },
])('shows $shows for $props, and says so once it is seen', ({ props, shows, retry }) => {
  const onUnavailableDisplayed = vi.fn()
  const { change } = open({ ...props, active: false, onUnavailableDisplayed })
  expect(screen.queryByTestId(shows)).not.toBeNull()
  expect(button(t('重试视频')) !== null).toBe(retry)
  expect(onUnavailableDisplayed).not.toHaveBeenCalled()
  change({ active: true })
  expect(onUnavailableDisplayed).toHaveBeenCalledOnce()
})
