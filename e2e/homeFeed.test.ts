/*
 * Plays the video feed on a phone-sized page against the local services, and compares what the
 * learner sees with what the server has recorded. The tests of the describe block share one page
 * and one account, made once before them, so they have to run in order. Plans given to the
 * services make a path fail or wait, while keys and presses move the feed. The last test closes
 * that phone and puts a new account and page into the same variables, which the helpers read
 * afresh at each call.
 */
import type { Locator, Page } from 'playwright-core'
import { beforeAll, describe, expect, it } from 'vitest'
import { clipMaterial } from '../local-services/content/clipMaterial.ts'
import { loadContent } from '../local-services/content/loadContent.ts'
import type { TestAccount } from '../local-services/control.ts'
import { nextRow, playingVideos, shownClip, watchToEnd } from './feed.ts'
import { glimpse, newPhone, picture, press, tab, url } from './learner.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signInAs } from './signIn.ts'

const { control } = services
const PAGES = '/v1/me/learning-feed/pages'
const EVENTS = '*/learning-events'
const GOAL = 10

const browser = await setUpBrowser()
let page: Page
let account: TestAccount
beforeAll(async () => {
  account = await control.createAccount({ wordbooks: ['N5'] })
  ;({ page } = await newPhone(browser, { size: 'small' }))
  await signInAs(page, account.emailAddress)
})

/**
 * Pages of the feed that are out of view stay in the document but inert, so a test id alone could
 * match several. The id is matched by its beginning only.
 */
const shown = (testId: string) => page.locator(`[data-testid^="${testId}"]:not([inert] *):visible`)
const batchEnd = () => shown('learn-boundary-incomplete')
/**
 * Asks the server's side, not the page, so it also counts an event whose upload was answered with
 * a failure.
 */
const watchedWords = () =>
  control.learningEvents(account.accountId).filter(({ fact }) => fact === 'watch')
/**
 * "10 words" gives the string '10'. A capsule without such a number gives undefined, which a poll
 * takes as a reason to look again.
 */
const wordsLeft = async () =>
  /(\d+)\s*words/.exec(await shown('feed-task-capsule').innerText())?.[1]
const plays = () => expect.poll(() => playingVideos(page)).toMatchObject([{ shown: true }])

/**
 * Each try presses the key before it looks, so the feed moves at least once even if the target is
 * already in view.
 */
async function skipUntil(target: Locator): Promise<void> {
  const step = async () => {
    await page.keyboard.press('ArrowDown')
    return target.isVisible()
  }
  await expect.poll(step, { interval: 400 }).toBe(true)
}

/**
 * Keeps clips on their first frame until the next reload, so that none ends, however slow the test.
 */
const holdClips = () =>
  page.evaluate(() => {
    // Set on the prototype, this also holds videos that the feed creates later. The promise
    // resolves, so a caller that awaits play() goes on as if the clip had started.
    HTMLVideoElement.prototype.play = async () => {}
    // The new play() only stops later starts. A video that is already running has to be paused as
    // well.
    for (const video of document.querySelectorAll('video')) video.pause()
  })

/** The next pulls of the plan get these answers. Pulls of the words to recall share their address. */
const failPulls = (answers: { status: number; json: object }[]) =>
  page.route(`**${PAGES}`, (route) => {
    // Takes from the caller's own array, so the test can see when it is used up. With two answers,
    // the first two plan pulls get them and the third reaches the server.
    const answer = route.request().postDataJSON().mode === 'plan' && answers.shift()
    return answer ? route.fulfill(answer) : route.fallback()
  })

// One learner's first day. Each step begins where the one before has ended.
describe('a new learner', () => {
  it('gets one event for a word watched to its end, also across a reload, and none for one left early', async () => {
    control.plan({ path: '/v1/media/*', credentials: 'expired' })
    await tab(page, 'Videos').click()
    await watchToEnd(page)
    await expect.poll(wordsLeft).toBe(`${GOAL}`)
    await picture(page, 'home-feed')

    // The server takes the event and seems to fail, so the device has to keep it and send it again.
    const heal = control.plan({ path: EVENTS, status: 503, applied: true, times: 100 })
    // Without this, a second clip could end while the test moves on, and the count would fall
    // below 9.
    await holdClips()
    await nextRow(page)
    await nextRow(page)
    await expect.poll(wordsLeft).toBe(`${GOAL - 1}`)
    // Because of `applied`, the server has the event although the device was told 503.
    await expect.poll(watchedWords).toHaveLength(1)
    // An upload that the reload cuts off is left alone for a minute.
    await page.addInitScript(() => {
      // The real function is kept first, or the new one would call itself. At 61 seconds ahead,
      // the minute is over as soon as the page loads.
      const { now } = Date
      Date.now = () => now() + 61_000
    })
    await page.reload()
    // Listens before the failures are lifted, or the answer could come too early to be noticed.
    // Answers with 503 don't count.
    const confirmed = page.waitForResponse(
      (response) =>
        response.ok() && /advance_no_question/.test(response.request().postData() ?? ''),
    )
    heal()
    await confirmed
    await tab(page, 'Videos').click()
    await expect.poll(wordsLeft).toBe(`${GOAL - 1}`)
    // The same event has now been sent more than once, and must still be stored once.
    expect(watchedWords()).toHaveLength(1)
  })

  it('gets past an expired cursor and a failing server to the end of the batch, and takes more words', async () => {
    await plays()
    // The reload has undone the earlier hold.
    await holdClips()
    const failures = [
      { status: 410, json: { code: 'LEARNING_FEED_CURSOR_EXPIRED' } },
      { status: 503, json: {} },
    ]
    await failPulls(failures)
    const retry = page.getByRole('button', { name: 'Retry', exact: true })
    // The end of the batch will do as well, since the feed may have recovered before the button
    // was seen.
    await skipUntil(retry.or(batchEnd()))
    // On a slow machine the feed has tried again by itself, perhaps just now.
    await retry.evaluateAll((buttons: HTMLElement[]) => buttons[0]?.click())
    await skipUntil(batchEnd())
    expect(failures).toEqual([])
    // A trial checks that the button can be pressed without pressing it, so the picture still
    // shows the end of the batch.
    await page.getByRole('button', { name: 'Get other new words' }).click({ trial: true })
    await picture(page, 'home-feed-batch-end')
    expect(watchedWords()).toHaveLength(1)

    await glimpse(page, 'Use a button above to go on', () => page.keyboard.press('ArrowDown'))
    await press(page, 'Get other new words')
    await shownClip(page).waitFor()
    await skipUntil(batchEnd())
    await batchEnd()
      .getByText(/^0 of [1-5]$/)
      .waitFor()
  })

  it('follows a link to its clip, and can leave one that cannot be read', async () => {
    const clip = loadContent().clips.at(-1)!
    // The public id is the prefix and the id without its hyphens: 12ab-34cd becomes clp_12ab34cd.
    await page.goto(`${url()}/?clip=clp_${clip.id.replaceAll('-', '')}`)
    await plays()
    await expect
      .poll(() => shownClip(page).innerText())
      .toContain(clipMaterial(clip, 'en').transcript.supportTranslation)

    await page.goto(`${url()}/?clip=nonsense`)
    await page.getByText('This video can’t be opened.').waitFor()
    await picture(page, 'home-feed-bad-link')
    await press(page, 'Retry')
    await plays()
  })
})

it('a clip that fails or stalls can be left, and plays once it can be had', async () => {
  await page.context().close()
  account = await control.createAccount({ wordbooks: ['N5'] })
  ;({ page } = await newPhone(browser, { size: 'small' }))
  const heal = control.plan({ path: '/v1/media/*', status: 503, times: Infinity })
  await signInAs(page, account.emailAddress)
  await tab(page, 'Videos').click()
  const retry = shownClip(page).getByRole('button', { name: 'Retry video' })
  await retry.waitFor()

  const stall = Promise.withResolvers<void>()
  heal()
  // Media requests no longer fail but get no answer until the promise resolves, so the clips
  // passed below have to be left while they stall.
  control.plan({ path: '/v1/media/*', after: stall.promise, times: Infinity })
  for (let row = 0; row < 4; row += 1) await nextRow(page)
  await shownClip(page).waitFor()
  stall.resolve()
  await watchToEnd(page)
  await nextRow(page)
  // The account is new, so the count starts at zero, and the clips that were passed add nothing to
  // it.
  await expect.poll(watchedWords).toHaveLength(1)
})
