import type { Page } from 'playwright-core'
import { beforeAll, describe, expect, it } from 'vitest'
import type { WordCard } from '../local-services/api/learning/scheduleWord.ts'
import { getWord } from '../local-services/content/contentById.ts'
import type { TestAccount } from '../local-services/control.ts'
import { playingVideos, shownClip, startReview, swipe } from './feed.ts'
import { newPhone, picture, press, tab } from './learner.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signInAs } from './signIn.ts'

const { control } = services
const DAY_MS = 86_400_000

const browser = await setUpBrowser()
let page: Page
let account: TestAccount
beforeAll(async () => {
  account = await control.createAccount({ history: { words: 3, days: 1 } })
  ;({ page } = await newPhone(browser, { size: 'small' }))
  await signInAs(page, account.emailAddress)
})

const button = (name: string) => shownClip(page).getByRole('button', { name, exact: true })
const askedWord = () => shownClip(page).getByRole('heading').innerText()
const subtitle = () => shownClip(page).getByTestId('recall-subtitle')
const plays = () => expect.poll(() => playingVideos(page)).toMatchObject([{ shown: true }])
const answers = () =>
  control
    .learningEvents(account.accountId)
    .flatMap(({ fact, wordId }) =>
      fact.startsWith('recall') ? `${getWord(wordId!)!.word} ${fact}` : [],
    )

/** The server's cards, by their words. */
async function schedule(): Promise<Record<string, WordCard>> {
  const { cards } = await page.evaluate(
    async ([path, token]) => {
      const response = await fetch(path, { headers: { Authorization: `Bearer ${token}` } })
      return response.json() as Promise<{ cards: WordCard[] }>
    },
    [`/v1/learning-spaces/${account.spaceId}/feed-state`, control.accessToken(account)] as const,
  )
  return Object.fromEntries(cards.map((card) => [getWord(card.identity_id)!.word, card]))
}

let aheadMs = 0
/** Closes the application, and moves the clocks of the server and of the phone. */
async function comeBackAfter(ms: number): Promise<void> {
  aheadMs += ms
  control.clock.advance(ms)
  await page.clock.setSystemTime(Date.now() + aheadMs)
  await page.reload()
}

async function review({ words }: { words: number }): Promise<void> {
  await tab(page, 'Videos').click()
  await startReview(page, { words })
  await button('I know it').click({ trial: true })
}

// Each step begins where the one before has ended.
describe('a learner who watched three words yesterday', () => {
  it('is asked for them today, in their sentences without readings', async () => {
    await review({ words: 3 })
    await expect.poll(askedWord).toBe('猫')
    await plays()
    expect(await subtitle().innerText()).toContain('猫')
    expect(await subtitle().innerText()).not.toContain('ねこ')
    await picture(page, 'recall-question')
  })

  it('looks a word up in the answer, sees more examples, and takes a hasty claim back', async () => {
    await button('I know it').click()
    await button('Swipe right for more examples').waitFor()
    await picture(page, 'recall-known')
    await shownClip(page).getByTestId('subtitle-card').getByText('猫', { exact: true }).click()
    const card = page.getByTestId('word-explanation-card')
    await card.getByText('Pitch accent').waitFor()
    await picture(page, 'recall-lookup')
    await page.keyboard.press('Escape')
    await card.waitFor({ state: 'detached' })
    await button('Swipe right for more examples').click()
    await shownClip(page).getByText('Extra example').waitFor()
    await plays()
    await button('Back to the question').click()
    await button('Next').dblclick()

    await button('I know it').click()
    await expect.poll(askedWord).toBe('犬')
    await button('Actually, I got it wrong').click()
    await shownClip(page).getByText('Back later this round').waitFor()
    await swipe(page, { y: -250 })
    await expect.poll(answers).toEqual(['猫 recall_pass', '犬 recall_fail'])
  })

  it('goes on where the application was closed, skips a word, and ends on the results', async () => {
    await comeBackAfter(61_000) // an upload that is cut off is left alone for a minute
    await review({ words: 2 })
    await expect.poll(askedWord).toBe('水')
    await swipe(page, { y: -250 })
    await press(page, 'Skip')

    await expect.poll(askedWord).toBe('犬')
    await button('I don’t know it').click()
    await button('Next').click()
    await button('I know it').click()
    await button('See the result').click()
    await page.getByTestId('recall-milestone-mistakes-toggle').click()
    await page.getByTestId('recall-milestone-completion').getByText('いぬ').waitFor()
    await picture(page, 'recall-results')
    await page.getByTestId('recall-milestone-restart').click()
    await plays()
  })

  it('has moved each word once for each answer', async () => {
    await expect.poll(answers).toHaveLength(4)
    // The first repetition of each word was its clip.
    expect(await schedule()).toMatchObject({
      猫: { phase: 'review', reps: 2 },
      犬: { phase: 'review', reps: 4 },
      水: { phase: 'learning', reps: 1 },
    })
  })

  it('meets the word that was known again when it is due, without its sentence', async () => {
    await comeBackAfter((await schedule()).猫!.scheduled_days * DAY_MS)
    await review({ words: 3 })
    for (const word of ['犬', '猫']) {
      await button('I know it').click()
      await button('Next').click()
      await expect.poll(askedWord).toBe(word)
    }
    await button('Subtitles').waitFor()
    expect(await subtitle().count()).toBe(0)
    await button('Subtitles').click()
    await subtitle().waitFor()
    await picture(page, 'recall-peek')
    await button('I know it').click()
    await button('See the result').click({ trial: true })
    await picture(page, 'recall-later')
  })
})
