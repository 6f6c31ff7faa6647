// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, it, onTestFinished } from 'vitest'
import { courseReleaseQuery } from '@/course/content/courseReleaseQuery'
import type { CourseBlock, CourseCard, CourseFocus } from '@/course/model/CourseCard'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { setUpApplication } from '../../../../local-services/application.ts'
import { sampleNode } from '../samplePath.fixture'
import { chapterGuideContent } from './chapterGuideContent'
import { useChapterGuide, type ChapterGuideRequest } from './useChapterGuide'

const application = setUpApplication()
afterEach(cleanup)

// The flashcard is ignored, and `First` stays the note although its card teaches no phrase. In the
// next card the focus 猫 wins over the utterance 猫です. The card after it repeats the same text,
// reading and meaning and adds nothing, while the last one differs in meaning and counts as a
// second target.
it('takes each phrase once, with the first note, and never the system’s voice', () => {
  const teaching = (content: CourseBlock[], focus?: CourseFocus): CourseCard => ({
    id: 'card',
    revision: 1,
    activity: { kind: 'teaching', purpose: '', completion: '', content, focus },
  })
  const cat = { text: '猫', reading: 'ねこ', meaning: 'cat' }
  const { note, targets } = chapterGuideContent('lesson', {
    cards: [
      {
        id: 'flash',
        revision: 1,
        activity: { kind: 'flashcard', prompt: [{ kind: 'text', text: 'Asked' }], answer: [] },
      },
      teaching([{ kind: 'text', text: 'First' }]),
      teaching(
        [
          { kind: 'text', text: 'Second' },
          { kind: 'utterance', text: '猫です' },
        ],
        { ...cat, audioMaterialId: 'missing' },
      ),
      teaching([{ kind: 'utterance', ...cat }]),
      teaching([], { text: '猫', meaning: 'kitten' }),
    ],
  })
  expect(note).toBe('First')
  // `toMatchObject` also compares the length of the array, so a repeated 猫 would fail here. The
  // second target has no reading and no audio id, and is expected to stay silent.
  expect(targets).toMatchObject([
    { ...cat, speech: { text: '猫', courseLessonId: 'lesson', noSystemFallback: true } },
    { meaning: 'kitten', speech: undefined },
  ])
})

/**
 * Uses the session's own client, so a second opening in a test finds what the first one cached.
 */
const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={getSessionQueryClient()}>{children}</QueryClientProvider>
)

/** Two lessons of kana, whose sounds are packaged, and one that isn't published. */
async function kanaChapter(): Promise<ChapterGuideRequest> {
  // The sign-in is undone when the test that called this ends, so no account carries over to the
  // next one.
  onTestFinished(application.signIn(await application.control.createAccount()))
  const release = await getSessionQueryClient().fetchQuery(courseReleaseQuery())
  const section = release.manifest.directory.courses[0]!.levels[0]!.sections[0]!
  // The added node isn't in the release, which is what makes its lesson `pending` in the tests
  // below.
  const nodes = [...section.nodes.slice(0, 2), sampleNode('unpublished')]
  const initialNodeId = nodes[0]!.id
  return {
    section: { ...section, nodes },
    sessionsByNodeId: new Map(),
    release,
    accountRequired: false,
    initialNodeId,
    onClose() {},
  }
}

/**
 * Renders the hook without the page. `kinds` joins the states of the samples in path order, so one
 * string such as `ready error pending` checks all three lessons at once.
 */
function openGuide(request: ChapterGuideRequest) {
  const { result, unmount } = renderHook(() => useChapterGuide(request), { wrapper })
  const kinds = () => result.current.samples.map(({ state }) => state.kind).join(' ')
  return {
    result,
    unmount,
    kinds,
    settles: (as: string) => waitFor(() => expect(kinds()).toBe(as)),
  }
}

it('asks anew for each lesson at each opening, and lets a refused one fail and be retried alone', async () => {
  const request = await kanaChapter()
  const first = openGuide(request)
  // This first opening fills the cache. Without it, the `loading` expected from the second opening
  // would prove nothing.
  await first.settles('ready ready pending')
  first.unmount()

  const asked: string[] = []
  const refused = request.section.nodes[1]!.id
  let refuses = true
  // Records only the lesson ids in access requests; other paths give an empty id and pass.
  // Returning undefined leaves a request to its usual answer, so just the refused lesson gets the
  // 403.
  application.control.plan(({ path }) => {
    const lessonId = decodeURIComponent(path.split('/v1/me/access/courses/')[1] ?? '')
    if (lessonId) asked.push(lessonId)
    return refuses && lessonId === refused ? { status: 403 } : undefined
  })
  const second = openGuide(request)
  // Read at once, before an answer can arrive: lessons cached by the first opening must still show
  // as loading.
  expect(second.kinds()).toBe('loading loading pending')
  await second.settles('ready error pending')
  refuses = false
  // Emptied in place, because the handler above keeps writing to this same array. What it holds at
  // the end then comes from the retry alone.
  asked.length = 0
  act(() => second.result.current.onRetryLesson(refused))
  await second.settles('ready ready pending')
  expect(asked).toEqual([refused])
})

// With `accountRequired` no lesson is queried, so the test is about playback only, which works on
// whatever target it is handed.
it('plays only the place that was pressed, until it is pressed again or a node is folded', async () => {
  const request = await kanaChapter()
  const { result } = openGuide({ ...request, accountRequired: true })
  // Either key counts, since the test doesn't wait for a sound to get from loading to playing.
  const sounding = () => result.current.playingKey ?? result.current.loadingKey
  const press = (key: string) =>
    act(() => result.current.onPlay(key, { text: 'あ', speech: { kana: 'あ' } }))
  const toggle = () => act(() => result.current.onToggle('unpublished'))
  // The second press moves the active place from `sample` to `node`. The first toggle unfolds and
  // leaves the sound alone, and the second folds and stops it. The last two presses start and stop
  // the same place.
  press('sample')
  press('node')
  toggle()
  expect(sounding()).toBe('node')
  toggle()
  expect(sounding()).toBeUndefined()
  press('node')
  press('node')
  expect(sounding()).toBeUndefined()
})
