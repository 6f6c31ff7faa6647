/*
 * Checks the message channel between the host and a course page from the host's side. The page is
 * played by a script context whose `window` collects what it receives, and by records posted back
 * as JSON. The listener notes which of its methods was called, so a test can tell a record that is
 * taken from one that is dropped silently or reported as a violation. The later tests cover
 * requests, which are remembered by id until the page reports ready again.
 */
import { runInNewContext } from 'node:vm'
import { expect, it, vi } from 'vitest'
import { card, exercises, usage } from '@/course/model/cards.fixture'
import { CoursePageChannel, type PageListener } from './CoursePageChannel'
import type { CourseEnvironment } from './protocol'

/**
 * One card is taught and one asked, because a grade counts only for the asked one. The first text
 * holds characters that could end a script element or a line.
 */
const cards = [
  card(usage('</script>\u2028\u2029'), [], 'taught'),
  card(exercises.choice, [], 'asked'),
]
const lesson = { id: 'lesson', title: 'Lesson', revision: 1, cards }

function connected() {
  const received: Record<string, unknown>[] = []
  const scripts: string[] = []
  const window = { miveloCourseReceive: (record: Record<string, unknown>) => received.push(record) }
  // `push` returns the new length, which is at least 1, so each script is both kept and run.
  const channel = new CoursePageChannel(
    lesson,
    'owner',
    (script) => scripts.push(script) && runInNewContext(script, { window }),
  )
  const heard: string[] = []
  const note = (name: string) => () => void heard.push(name)
  const execute = vi.fn<PageListener['execute']>(async () => note('execute')())
  const listener: PageListener = {
    onReady: () => ({ lesson }) as unknown as CourseEnvironment,
    onRendered: note('rendered'),
    onGrade: note('grade'),
    onVideo: note('video'),
    onFeedback: note('feedback'),
    onRun: note('run'),
    onDocumentFailure: note('failure'),
    onViolation: note('violation'),
    execute,
  }
  // A string is posted as it stands, to allow broken JSON. An object's own fields override version
  // and session, and a field set to undefined is dropped by JSON.stringify and so is absent.
  const post = (record: object | string) =>
    channel.receive(
      typeof record === 'string'
        ? record
        : JSON.stringify({ version: 1, session: channel.session, ...record }),
      listener,
    )
  // Ready is accepted even with a stale session, since this is the record that starts one.
  post({ type: 'ready', session: 'stale' })
  return { channel, post, heard, execute, received, scripts }
}

it('hands the lesson to the page unchanged, in a script that can’t be broken out of', () => {
  const { channel, received, scripts } = connected()
  // The records come from another script context with its own prototypes. The round trip through
  // JSON turns them into plain objects of this one.
  expect(JSON.parse(JSON.stringify(received))).toEqual([
    { version: 1, type: 'init', environment: { lesson, session: channel.session } },
  ])
  expect(channel.session).not.toBe('owner')
  expect(scripts[0]).not.toMatch(/[<\u2028\u2029]/)
})

const rendered = { type: 'rendered', lessonId: 'lesson', cardId: 'taught' }
const grade = { type: 'course-grade', cardId: 'asked', correct: true, submission: 1 }
const request = { id: '1', method: 'haptic' }

// A stale session is dropped silently, but a request with no session at all is a violation. A
// failure may lack the session, though not carry a stale one. A record with an id and a method is
// a request whatever its type says, even "run".
it.each([
  [rendered, 'rendered'],
  [{ ...rendered, cardId: null }, 'rendered'],
  [{ ...rendered, cardId: undefined }, undefined],
  [{ ...rendered, lessonId: 'another' }, undefined],
  [{ ...rendered, session: undefined }, undefined],
  [{ ...rendered, version: '1' }, 'violation'],
  [grade, 'grade'],
  [{ ...grade, cardId: 'taught' }, undefined],
  [{ ...grade, submission: 0 }, undefined],
  [{ type: 'course-video', session: undefined }, undefined],
  [{ type: 'course-feedback', session: 'stale' }, undefined],
  [{ type: 'failure', session: undefined }, 'failure'],
  [{ type: 'failure', session: 'stale' }, undefined],
  [{ type: 'run', run: {} }, 'run'],
  [{ ...request, type: 'run' }, 'execute'],
  [{ ...request, type: 'unknown' }, 'execute'],
  [{ ...request, session: 'stale' }, undefined],
  [{ ...request, session: undefined }, 'violation'],
  [{ ...request, method: 'eval' }, 'violation'],
  ['null', 'violation'],
  ['{', 'violation'],
])('takes %j for: %s', (record, expected) => {
  const { post, heard } = connected()
  post(record)
  expect(heard).toEqual(expected ? [expected] : [])
})

it('runs a request once in a session, and answers it each time', async () => {
  const { post, execute, received } = connected()
  execute.mockRejectedValueOnce(new Error('No.'))
  for (const each of [
    request,
    request,
    { id: '2', method: 'exit-fox' },
    { id: '2', method: 'exit-fox' },
  ])
    post(each)
  await expect
    .poll(() =>
      received
        .slice(1)
        .map(({ id, error, result }) => `${id} ${error ?? result}`)
        .sort(),
    )
    .toEqual(['1 No.', '1 No.', '2 null', '2 null'])
  // Request 1 runs once and its failure answers both posts, while exit-fox runs each time: 1 + 2 =
  // 3.
  expect(execute).toHaveBeenCalledTimes(3)
})

it('answers nothing of a page that has loaded anew, whose ids are free again', async () => {
  const { channel, post, execute, received } = connected()
  post(request)
  post({ type: 'ready' })
  post(request)
  // Only the request made after the second ready is answered. The one before it did run, which
  // makes two calls, but its answer is discarded.
  await expect
    .poll(() => received.filter(({ id }) => id).map(({ session }) => session))
    .toEqual([channel.session])
  expect(execute).toHaveBeenCalledTimes(2)
})

it('remembers 10,001 requests and no more', () => {
  const { post, execute, heard } = connected()
  // A promise that never settles keeps all requests open. It also replaces the noting
  // implementation, so `heard` stays empty until the violation.
  execute.mockReturnValue(new Promise(() => {}))
  for (let id = 0; id < 10_001; id += 1) post({ ...request, id: String(id) })
  expect(heard).toEqual([])
  post({ ...request, id: 'one more' })
  expect(heard).toEqual(['violation'])
})
