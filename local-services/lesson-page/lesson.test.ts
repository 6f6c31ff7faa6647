// @vitest-environment jsdom
import { act, createEvent, fireEvent, screen, waitFor } from '@testing-library/react'
import { beforeAll, expect, it } from 'vitest'
import { card, exercises, text, video, videoBlock } from '@/course/model/cards.fixture'
import type { CourseCard } from '@/course/model/CourseCard'
import type { CourseHostMethod } from '@/course/model/courseHost'
import type {
  CourseEnvironment,
  CourseHostRecord,
  CourseVideoControl,
} from '@/course/player/host/protocol'
import { environmentWith } from './environment.fixture'

/**
 * What the application answers to a method. One that is left out gets null, and one that throws or
 * rejects gets an error.
 */
type Answers = Partial<Record<CourseHostMethod, () => unknown>>

let answers: Answers = {}
let asked: CourseHostMethod[] = []
/**
 * Counts the openings and serves as the session id. The page keys its content by session, so
 * opening the same card again mounts it anew.
 */
let sessions = 0
/** What the page last asked of the application's player. */
let control: CourseVideoControl | undefined
/** What it last said of its run. */
let run: unknown

/**
 * Calls the function that `listen` has put on the window, within `act`, so that the updates it
 * causes are applied before the test goes on.
 */
const deliver = (record: CourseHostRecord) =>
  act(() => void Reflect.get(window, 'miveloCourseReceive')(record))

/**
 * Plays the application's end of the channel. A record without a method is only noted. A request
 * gets its reply under the same session and id, by which the host finds the caller.
 */
async function postMessage(text: string): Promise<void> {
  const { session, id, method, ...record } = JSON.parse(text)
  control = record.control ?? control
  run = record.run ?? run
  if (!method) return
  asked.push(method)
  // `Promise.try` treats a plain value, a promise and a thrown error alike, so the answers can be
  // written in any of these ways.
  const reply = await Promise.try(() => answers[method as CourseHostMethod]?.() ?? null).then(
    (result) => ({ result }),
    (error) => ({ error: String(error) }),
  )
  deliver({ session, id, ...reply })
}

beforeAll(async () => {
  // The page looks for this element and posts its first record while its module loads. Both the
  // element and `postMessage` have to be there before that, hence the import at the end instead of
  // at the top.
  document.body.innerHTML = '<div id="page"></div>'
  Object.assign(window, { ReactNativeWebView: { postMessage } })
  // What jsdom lacks.
  HTMLDialogElement.prototype.showModal = function () {
    this.open = true
    this.querySelector('button')?.focus()
  }
  Element.prototype.scrollIntoView = () => {}
  HTMLMediaElement.prototype.play = async () => {}
  HTMLMediaElement.prototype.pause = () => {}
  await import('./lesson')
})

/**
 * Forgets the answers and requests of the card before, but not `run`, which a test can hand back
 * as a reloaded application would. `more` comes last and overrides the rest of the environment.
 */
function open(only: CourseCard, given: Answers = {}, more: Partial<CourseEnvironment> = {}) {
  answers = given
  asked = []
  deliver({
    type: 'init',
    environment: { ...environmentWith(only), session: String((sessions += 1)), ...more },
  })
}

const button = (name: string) => screen.findByRole('button', { name })
/**
 * Waits for a button before it clicks, so a list of names can follow the page through its states.
 * These clicks have a `detail` of 0, which `refuseSecondTaps` takes for a key, so quick ones in a
 * row all count.
 */
async function press(...names: string[]): Promise<void> {
  for (const name of names) fireEvent.click(await button(name))
}
const fail = () => Promise.reject(new Error('offline'))

it('comforts after two misses, and no longer once the card is answered rightly', async () => {
  open(card({ ...exercises.choice, completion: 'correct' }), { 'claim-coach': () => true })
  await press('option b', 'Check', 'Try again', 'option b', 'Check')
  await screen.findByText('Mistakes help it stick')
  await press('Try again', 'option a', 'Check')
  expect(screen.getByRole('heading', { level: 2 }).textContent).toBe('That’s right!')
})

it('leaves the learner a second try before it gives the answer away, and doesn’t praise a poor run', async () => {
  open(card({ ...exercises.choice, completion: 'correct' }))
  const grades = () =>
    [...document.querySelectorAll<HTMLElement>('.option')].map(({ dataset }) => dataset.grade)
  const isGiven = () => screen.queryByText('The answer') !== null
  await press('option b', 'Check')
  // After one miss neither the text nor the mark on the right option may show. After the second,
  // both do.
  expect([isGiven(), grades().includes('right')]).toEqual([false, false])
  await press('Try again', 'option b', 'Check')
  expect([isGiven(), grades().includes('right')]).toEqual([true, true])
  await press('Try again', 'option a', 'Check', 'Continue')
  await screen.findByText('You made it through')
  expect(document.querySelector('.confetti')).toBeNull()
})

it.each([
  { application: 'keeps the run', first: null },
  { application: 'is too old to take it', first: undefined },
])(
  'shows an answer that was given away also after a lost connection, if the application $application',
  async ({ first }) => {
    // An undefined `run` makes the page use its own storage, while null says that the application
    // keeps runs but has none yet.
    run = first
    // `run` is read at the time of the call, so the second load hands over what the page last
    // sent. The attempt stays the same though the session changes, and a stored run is found by
    // its attempt.
    const load = () =>
      open(card({ ...exercises.choice, completion: 'correct' }), {}, { attemptId: 'one', run })
    load()
    await press('option b', 'Check', 'Try again', 'option b', 'Check')
    expect(run === undefined).toBe(first === undefined)
    // With the storage emptied, the run can only come back through the application.
    if (first === null) localStorage.clear()
    load()
    await button('Try again')
    expect(screen.queryByText('The answer')).not.toBeNull()
  },
)

it('shows a kana as written also after a lost connection', async () => {
  run = null
  const load = () => open(card(exercises.write), {}, { attemptId: 'one', run })
  const isWritten = () => document.querySelector<HTMLElement>('.tracing')?.dataset.done
  load()
  // One press writes one stroke, so this goes on until the kana is done, however many strokes it
  // has.
  while (isWritten() !== 'true') await press('Write this stroke for me')
  load()
  await waitFor(() => expect(isWritten()).toBe('true'))
})

it('takes the second tap of a double tap for none, however late a busy device hands it on', async () => {
  open(card({ ...exercises.choice, completion: 'correct' }))
  const tap = async (name: string, timeStamp: number) => {
    const pressed = await button(name)
    const click = createEvent.click(pressed, { detail: 1 })
    // A `detail` of 1 marks a pointer's click. `timeStamp` can't be assigned, so a property of the
    // event's own covers it.
    fireEvent(pressed, Object.defineProperty(click, 'timeStamp', { value: timeStamp }))
  }
  await press('option a')
  // The tap at 1200 comes 200 ms after the accepted one, under the limit of 300, and is refused. A
  // refused tap doesn't move the mark, so the one at 1400 counts as 400 ms later and goes through.
  await tap('Check', 1000)
  await tap('Continue', 1200)
  await button('Report a problem')
  await tap('Continue', 1400)
  await screen.findByText('A perfect lesson!')
})

it('lets a learner whose lesson can’t be saved leave, after a question', async () => {
  open(card(exercises.choice), { complete: fail })
  await press('option a', 'Check', 'Continue', 'Leave the lesson')
  // The first button only brings up the question, so the application must not have been asked to
  // close yet.
  expect(asked).not.toContain('exit')
  await press('Leave')
  expect(asked).toContain('exit')
})

const filmed = card(
  { kind: 'flashcard', prompt: [videoBlock(['v'])], answer: exercises.choice.prompt },
  [video('v')],
)

it('plays a video that had failed when the learner tries again', async () => {
  open(filmed, { media: fail })
  await button('Try again')
  // `answers` is still the object that this card was opened with, so the next request for the
  // media succeeds.
  answers.media = () => ({ uri: 'https://media.test/v', transcript: null })
  await press('Try again')
  await waitFor(() => expect(document.querySelector('video')?.src).toContain('media.test/v'))
})

it('lets a video go on at one tap that a call has paused', async () => {
  open(filmed, {}, { nativeCourseVideo: true })
  await waitFor(() => expect(control?.paused).toBe(false))
  const event = { kind: 'status', status: 'paused' } as const
  deliver({ type: 'course-video-event', session: String(sessions), id: control!.id, event })
  // The page has to take over the pause as its own wish. Otherwise the tap on play would first ask
  // for a pause, and a second one would be needed.
  await waitFor(() => expect(control!.paused).toBe(true))
  await press('Play the video')
  await waitFor(() => expect(control!.paused).toBe(false))
})

it('speaks a language that only the server knows, and English where that has no text', async () => {
  // Only the text of the check button is given, so "Continue" has to fall back to English.
  open(card(exercises.choice), {}, { language: 'ko', messages: { 检查: '확인' } })
  await press('option a', '확인')
  await button('Continue')
})

it.each([
  { language: 'zh-Hant', rule: '「です」相當於「是」。', japanese: ['「です」'] },
  { language: 'en', rule: 'The て-form of 降る is 降って.', japanese: ['て', '降る', '降って'] },
])('tells the Japanese in a text from its $language', ({ language, rule, japanese }) => {
  open(card({ ...exercises.choice, prompt: [text(rule)] }), {}, { language })
  const marked = [...document.querySelectorAll('.text [lang=ja]')]
  // What is missing from the list counts too: 是 stands in the same brackets as です but is Chinese
  // here.
  expect(marked.map(({ textContent }) => textContent)).toEqual(japanese)
})

it('keeps the report out of what a screen reader repeats, and gives the focus back after it', async () => {
  open(card(exercises.choice))
  await press('option a', 'Check')
  const flag = await button('Report a problem')
  // `fireEvent.click` moves no focus, so the test has to set it as a keyboard would.
  flag.focus()
  await press('Report a problem')
  expect(screen.getByRole('dialog').closest('[role=status]')).toBeNull()
  await press('Cancel')
  await waitFor(() => expect(document.activeElement).toBe(flag))
})

it('moves the keyboard on from a button that its own press has disabled', async () => {
  open(card({ ...exercises.wordOrder, completion: 'correct' }))
  const pressFocused = async (name: string) => {
    const pressed = await button(name)
    pressed.focus()
    await press(name)
    // The focus moves in a `MutationObserver`, which runs only after the change, so it can't be
    // checked at once.
    await waitFor(() => expect(document.activeElement).not.toBe(pressed))
    return document.activeElement
  }
  expect(await pressFocused('OK')).toBe(await button('Check'))
  await press('Check')
  // `nextStop` falls back to the heading when no enabled button follows.
  expect(await pressFocused('Try again')).toBe(screen.getByRole('heading', { level: 1 }))
})

it('moves the keyboard on from a button that its own press has taken away', async () => {
  open(card({ ...exercises.wordOrder, completion: 'correct' }))
  await press('これは', 'ほん')
  const laid = await button('これは')
  laid.focus()
  await press('これは')
  // The search goes on from where the removed tile stood, and ほん is the next button there.
  await waitFor(async () => expect(document.activeElement).toBe(await button('ほん')))

  await press('Check')
  const flag = await button('Report a problem')
  flag.focus()
  await press('Report a problem')
  fireEvent.click(screen.getByLabelText('Something else'))
  await press('Send')
  await screen.findByText('Thank you!')
  // The thanks take the place of the report button, so the focus has to go on to the next one.
  await waitFor(async () => expect(document.activeElement).toBe(await button('Try again')))
})
