/*
 * Takes whole lessons as a learner would, from the path through the cards and back, and checks
 * which requests reach the server on the way. The lesson runs in a frame of its own, so the steps
 * alternate between that frame and the page around it. Each test signs in on a new phone and
 * counts requests from that moment. The last test sends the application messages and failures that
 * it must ignore, and then two that have to end the lesson.
 */
import { expect, it } from 'vitest'
import { courseRelease } from '../local-services/api/course/publishedCourse.ts'
import { shownClip, swipe } from './feed.ts'
import { clickAtRest, glimpse, newPhone, picture, url } from './learner.ts'
import { lessonPage, playToEnd, pressIn, startLesson, untilCard } from './lesson.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signIn } from './signIn.ts'

const KANA = 'mivelo:alphabet:hiragana:row:a'
const INTERRUPTED = 'The lesson was interrupted'
const GREETINGS = 'mivelo:lesson:cd4e09115f92d0a23645916ffd6b85a6:hello'

const browser = await setUpBrowser()

/**
 * Gives a signed-in page and a counter for the requests made since.
 */
async function learner(size: 'large' | 'small') {
  const { page } = await newPhone(browser, { size })
  await signIn(page)
  const paths: string[] = []
  // A plan may be a function that is shown each request. This one returns nothing, so the request
  // is answered as usual and only its path is noted.
  services.control.plan(({ path }) => void paths.push(path))
  return { page, requests: (pattern: RegExp) => paths.filter((path) => pattern.test(path)).length }
}

it('a learner writes their first kana, and the path moves on', async () => {
  const { page, requests } = await learner('small')
  await startLesson(page, KANA)
  await playToEnd(page, KANA)
  // playToEnd misses one question on purpose, so the score is not a full one.
  await lessonPage(page).getByText('92%').waitFor()
  await picture(page, 'lesson-complete')
  await pressIn(lessonPage(page), 'Continue')
  const node = page.getByTestId(`path-node-${KANA}`)
  // The focus has to return to the lesson's place on the path, so that a learner at the keyboard
  // goes on from there.
  await expect.poll(() => node.evaluate((it) => it === document.activeElement)).toBe(true)

  await node.click()
  await page.getByTestId('path-lesson-popover').getByText('か き く け こ').waitFor()
  // The report may leave the device after the page has moved on, so it is waited for.
  await expect.poll(() => requests(/\/completion$/)).toBe(1)
  expect(requests(/^\/v1\/tts\/kana\/./)).toBeGreaterThan(0)
})

it('a learner takes a beginner lesson, and reviews its words on clips', async () => {
  const { page, requests } = await learner('large')
  await page.getByTestId('course-directory-selector').click()
  await clickAtRest(page.getByTestId('course-level-mivelo-basic:beginner'))
  await startLesson(page, GREETINGS)
  await untilCard(page, GREETINGS, 0)
  // The video has played to its end by itself, and a key plays it again.
  await lessonPage(page).getByRole('button', { name: 'Play the video' }).waitFor()
  await page.keyboard.press('Space')
  await lessonPage(page).locator('[data-heard=true]').getByText('こんにちは').waitFor()
  await picture(page, 'lesson-video')

  await playToEnd(page, GREETINGS)
  await pressIn(lessonPage(page), 'Review these words')
  // Asks for a clip inside the review, since the home feed could have one too.
  await page.getByTestId('bounded-feed').locator(shownClip(page)).waitFor()
  await picture(page, 'lesson-review')
  const done = page.locator('[data-testid=bounded-feed-done]:not([inert] *)')
  // The number of clips isn't fixed here: each try swipes once and then looks for the end.
  await expect
    .poll(async () => (await swipe(page, { y: -400 })) && done.isVisible(), { interval: 600 })
    .toBe(true)
  await done.click()
  await page.getByTestId('learning-path-list').waitFor()
  await expect.poll(() => requests(/\/completion$/)).toBe(1)
})

it('a lesson is left only after a question, and listens to nobody but its own page', async () => {
  const { page, requests } = await learner('small')
  const lesson = lessonPage(page)
  await startLesson(page, KANA)
  await untilCard(page, KANA, 0)
  await page.evaluate(() => {
    const failure = JSON.stringify({ version: 1, type: 'failure' })
    // The message is sent by code that runs inside the new frame, so that this frame counts as its
    // sender.
    const stranger = document.head.appendChild(document.createElement('iframe'))
    ;(stranger.contentWindow as typeof window).eval(
      `parent.postMessage(${JSON.stringify(failure)}, '*')`,
    )
    postMessage(failure, '*')
    // Here the sender is the lesson's own window and only the origin is wrong, so a check of the
    // sender alone would let it through.
    const { contentWindow: source } = document.querySelector<HTMLIFrameElement>(
      '[data-testid=course-webview]',
    )!
    dispatchEvent(
      new MessageEvent('message', { data: failure, source, origin: 'https://evil.test' }),
    )
  })
  await lesson.locator('body').evaluate(() => {
    // Sender and origin are right this time, but the session is not the current one.
    parent.postMessage(JSON.stringify({ version: 1, type: 'failure', session: 'stale' }), '*')
    // A missing picture must not end the lesson, unlike the missing script further down.
    document.body.appendChild(new Image()).src = 'assets/missing.png'
    // The frame has to stay on the lesson: all the steps that follow still find it there.
    location.href = 'https://evil.test/'
  })
  expect(await lesson.locator('meta[name=viewport]').getAttribute('content')).toContain(
    'user-scalable=no',
  )

  await pressIn(lesson, 'Leave the lesson')
  await pressIn(lesson, 'Keep learning')
  // The browser's way back has to ask first too, just like the button inside the lesson.
  await page.evaluate(() => history.back())
  await clickAtRest(page.getByTestId('course-exit-continue'))
  await page.getByTestId('course-exit-confirmation').waitFor({ state: 'detached' })
  // The next card's heading has the focus before any other: a quick key would press that one.
  const focused = await lesson.locator('footer .action').evaluate(async (button: HTMLElement) => {
    // Starts listening before the press and in the same call, so that not even the first change of
    // focus is missed.
    const next = new Promise<Event>((tell) => addEventListener('focusin', tell, { once: true }))
    button.click()
    return ((await next).target as Element).tagName
  })
  expect(focused).toBe('H1')
  await untilCard(page, KANA, 1)
  await page.evaluate(() => history.back())
  // Hovering waits until the sheet has stopped moving, so the picture isn't taken halfway.
  await page.getByText('1 / 18 completed').hover()
  await picture(page, 'lesson-leaving')
  await clickAtRest(page.getByTestId('course-exit-confirm'))
  await page.getByTestId('course-webview').waitFor({ state: 'detached' })
  await expect.poll(() => page.url()).toBe(`${url()}/`)

  // A script that fails ends the lesson, and so does a page that isn't served.
  const downloads = requests(/\/packages\//)
  await page.reload()
  await startLesson(page, KANA)
  await untilCard(page, KANA, 0)
  expect(requests(/\/packages\//), 'its package has outlived the reload').toBe(downloads)
  const loadMissingScript = () =>
    void (document.body.appendChild(document.createElement('script')).src = 'missing.js')
  // The notice stays only briefly, so it is watched for from before the script is requested.
  await glimpse(page, INTERRUPTED, () => lesson.locator('body').evaluate(loadMissingScript))
  await page.getByText(INTERRUPTED).waitFor({ state: 'detached' })
  const pagePath = `/course/builds/${(await courseRelease('en')).manifest.player.buildId}/`
  const withdraw = services.control.plan({ path: pagePath, status: 404, times: 9 })
  await glimpse(page, INTERRUPTED, () => startLesson(page, KANA))
  withdraw()

  // Without its cookies the browser must no longer get the lesson's page, although the address is
  // right.
  await page.context().clearCookies()
  expect((await page.goto(url() + pagePath))?.status()).toBe(401)
})
