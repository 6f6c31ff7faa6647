/*
 * Plays a new learner's first two days through the screen, from guest to signed-up account, and
 * then looks at the result again in a second browser context. The steps form one chain: they share
 * `page`, `done` and `complaints`, and each needs the screen and the account as the step before
 * left them, so none can run alone or in another order. What the learner does is checked both on
 * the screen and in the learning events that the local services hold for the account. The day
 * changes only where a step advances the clock.
 */
import type { Page } from 'playwright-core'
import { afterEach, beforeAll, describe, expect, it } from 'vitest'
import { getWord } from '../local-services/content/contentById.ts'
import { calmTimeZone } from '../local-services/control.ts'
import { holdClip, nextRow, shownClip, startReview, swipe, watchToEnd } from './feed.ts'
import { openApp, PHONES, picture, press, tab } from './learner.ts'
import { lessonPage, playToEnd, pressIn, startLesson } from './lesson.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signInAs, signUp } from './signIn.ts'

const { control } = services
const ADDRESS = 'newcomer@example.com'
const LESSON = 'mivelo:alphabet:hiragana:row:a'
/**
 * Goes with the answer `pace-5` in the first step; the word counts expected below are derived from
 * it.
 */
const GOAL = 5
const DAY_MS = 86_400_000
const TIME_ZONE = calmTimeZone(Date.now())

const browser = await setUpBrowser()
let page: Page
/**
 * Filled by the listeners on the context, and emptied after each test by `splice(0)`, so an error
 * fails only the step in which it came up.
 */
const complaints: string[] = []
/**
 * The words come from the feed, so they are read off the screen on the first day. Both stay empty
 * until the step that saves one word and knows another has run.
 */
const done = { saved: '', known: '' }

beforeAll(async () => void (page = await openApp(await newBrowser(), '/', null)))
afterEach(() => expect(complaints.splice(0)).toEqual([]))

async function newBrowser() {
  const context = await browser.newContext({
    viewport: PHONES.small,
    locale: 'en-US',
    timezoneId: TIME_ZONE,
    ignoreHTTPSErrors: true,
    hasTouch: true,
  })
  context.on('weberror', (failure) => complaints.push(String(failure.error().stack)))
  context.on('console', (line) => {
    if (line.type() === 'error') complaints.push(`${line.text()} at ${line.location().url}`)
  })
  return context
}

const shown = (id: string) => page.locator(`[data-testid="${id}"]:not([inert] *):visible`)
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const onClip = (name: string) => shownClip(page).getByRole('button', { name, exact: true })
const shownWord = () => shownClip(page).getByRole('heading').innerText()
const swipeUp = () => nextRow(page, () => swipe(page, { y: -250 }))

/**
 * One word for each event of that kind, so a word watched twice is in here twice. The word is
 * looked up only for a matching event, because other events may have no `wordId`.
 */
const wordsWith = (wanted: string) =>
  control
    .learningEvents(control.accountOf(ADDRESS))
    .flatMap(({ fact, wordId }) => (fact === wanted ? getWord(wordId!)!.word : []))

const watchedWords = () => [...new Set(wordsWith('watch'))]

/** Watches word after word, due ones among them, until so many are learned and the goal is celebrated. */
async function reachGoal({ learned }: { learned: number }): Promise<void> {
  // Rounds can't be counted beforehand: a due word adds an event but no new word. On the first day
  // one word is already watched, so a goal of 5 takes at least four rounds.
  while (watchedWords().length < learned) {
    const before = wordsWith('watch').length
    await watchToEnd(page)
    await swipeUp()
    // The event arrives some time after the clip has ended. Without this wait the loop would go by
    // an old count and could watch a word too many.
    await expect.poll(() => wordsWith('watch').length).toBeGreaterThan(before)
  }
  await press(page, 'Keep watching')
  await shown('streak-feedback').waitFor({ state: 'detached' })
}

async function expectAllThatWasDone(): Promise<void> {
  await tab(page, 'Me').click()
  await expect.poll(() => button('Streak').innerText()).toContain('2 days')
  await page.getByTestId('vocabulary-trend').locator('circle').waitFor()
  // With a goal of 5 this is 11: ten words watched over the two days, and the one marked as known.
  await expect
    .poll(() => page.getByRole('tabpanel').innerText())
    .toContain(`${2 * GOAL + 1}\nwords`)
  await picture(page, 'two-days-growth')
  await tab(page, 'Saved').click()
  await expect.poll(() => page.getByRole('tabpanel').getByRole('button').count()).toBe(1)

  await tab(page, 'Vocabulary').click()
  for (const [name, list, words] of [
    ['Learning', 'learning', watchedWords()],
    ['Mastered', 'known', [done.known]],
  ] as const) {
    // The name of the tab holds the count, so "Learning 10" is found only if the list has exactly
    // as many words as were watched.
    await tab(page, `${name} ${words.length}`).click()
    const rows = page.getByTestId(`vocabulary-list-${list}`).getByTestId('vocabulary-row')
    for (const word of words) await rows.getByText(word, { exact: true }).first().waitFor()
  }
  await picture(page, 'two-days-words')

  await tab(page, 'Path').click()
  await page.getByTestId(`path-node-${LESSON}`).click()
  await page.getByTestId('path-lesson-popover').getByText('か き く け こ').waitFor()
}

// Each step begins where the one before has ended.
describe('on the first day, a learner', () => {
  it('is led to a clip, watches it as a guest, and signs up', async () => {
    for (const id of [
      ...['launch-start', 'goal-anime', 'quiz-next-quiz-goal', 'level-nothing'],
      ...['quiz-next-quiz-level', 'quiz-next-quiz-pain', 'trial-swipe-cue', 'trial-skip'],
      ...['pace-5', 'quiz-next-quiz-pace'],
    ])
      await shown(`magic-${id}`).tap()
    await shown('magic-blueprint-continue').tap()
    await watchToEnd(page)
    await swipeUp()
    await signUp(page, ADDRESS)
  })

  it('looks a word up and saves it, saves its clip, and knows the next word', async () => {
    await tab(page, 'Videos').click()
    await shown('feed-task-capsule').click()
    await page.getByTestId('feed-goal-value').getByText(`${GOAL} words`).waitFor()
    await page.keyboard.press('Escape')

    await watchToEnd(page)
    done.saved = await shownWord()
    await shown('subtitle-card').getByText(done.saved, { exact: true }).tap()
    await press(page, 'See the full entry')
    await press(page, 'Save word')
    await button('Remove from saved words').waitFor()
    // Two layers are open: Escape closes the full entry, and the card beneath it has its own Close
    // button. The wait between them keeps the second press from coming while the entry still
    // covers the card.
    await page.keyboard.press('Escape')
    await button('Remove from saved words').waitFor({ state: 'detached' })
    await page
      .getByTestId('word-explanation-card')
      .getByRole('button', { name: 'Close', exact: true })
      .tap()
    await holdClip(page)
    await press(page, 'Save')
    await expect
      .poll(() => control.rows.list(control.accountOf(ADDRESS), 'clip_saves'))
      .toHaveLength(1)
    await page.touchscreen.tap(200, 30)
    await page.getByRole('dialog', { name: 'More' }).waitFor({ state: 'detached' })
    await swipeUp()

    // This clip is watched to its end as well, so that the next step can tell that a known word
    // doesn't count as a watched one.
    await watchToEnd(page)
    done.known = await shownWord()
    await onClip('Know it').tap()
    await onClip('Mastered').waitFor()
    await swipeUp()
  })

  it('reaches the goal', async () => {
    await expect.poll(watchedWords).toEqual([done.saved])
    await reachGoal({ learned: GOAL })
    // Counts events, not distinct words: five events for five words mean that none was counted
    // twice.
    await expect.poll(() => wordsWith('watch')).toHaveLength(GOAL)
    expect(wordsWith('watch')).toContain(done.saved)
    expect(wordsWith('watch')).not.toContain(done.known)
  })

  it('finishes a lesson', async () => {
    await tab(page, 'Path').click()
    await startLesson(page, LESSON)
    await playToEnd(page, LESSON)
    await pressIn(lessonPage(page), 'Continue')
    await page.getByTestId(`path-node-${LESSON}`).waitFor()
    await expect
      .poll(() => control.learningEvents(control.accountOf(ADDRESS)))
      .toContainEqual(expect.objectContaining({ fact: 'lesson' }))
  })
})

describe('on the second day, the learner', () => {
  it('recalls yesterday’s words', async () => {
    // Taken before any word of the second day is watched, so it holds just the first day's five.
    const due = wordsWith('watch')
    // The services move on first and the page is set to their time; the reload then starts the
    // application on the new day.
    control.clock.advance(DAY_MS)
    await page.clock.setSystemTime(control.clock.now())
    await page.reload()
    await tab(page, 'Videos').click()
    await startReview(page, { words: due.length })
    // With five words, "Next" is pressed for the first four, and the last one leads to the result.
    for (let left = due.length; left > 0; left -= 1) {
      await onClip('I know it').click()
      await onClip(left > 1 ? 'Next' : 'See the result').click()
    }
    await shown('recall-milestone-restart').click()
    await expect.poll(() => wordsWith('recall_pass').sort()).toEqual(due.sort())
  })

  it('reaches the goal again', async () => {
    // Counts the words of both days, so ten in all means five new ones today.
    await reachGoal({ learned: 2 * GOAL })
  })

  it('finds all that they did on the other tabs', expectAllThatWasDone)

  it('finds the same in another browser', async () => {
    await page.context().close()
    // A new context shares no storage with the closed one, so the learner's progress has to come
    // from the account. Its clock starts at the real time and must be set before the application
    // opens.
    const context = await newBrowser()
    await context.clock.setSystemTime(control.clock.now())
    page = await openApp(context)
    await signInAs(page, ADDRESS)
    await expectAllThatWasDone()
  })
})
