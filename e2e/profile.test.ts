import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { getWord } from '../local-services/content/contentById.ts'
import { loadContent } from '../local-services/content/loadContent.ts'
import type { TestAccount } from '../local-services/control.ts'
import {
  learningDay,
  shiftDay,
  startOfWeek,
  weekFrom,
} from '../src/learning/progress/learningDay.ts'
import { nextRow, playingVideos, shownClip, watchToEnd } from './feed.ts'
import { newPhone, picture, press, tab } from './learner.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signInAs } from './signIn.ts'

const { control } = services
const MINUTE_MS = 60_000

const browser = await setUpBrowser()

async function openProfile(account: TestAccount, size: 'large' | 'small'): Promise<Page> {
  const { page } = await newPhone(browser, { size })
  await signInAs(page, account.emailAddress)
  await tab(page, 'Me').click()
  await tab(page, '12 weeks').waitFor()
  return page
}

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true })
const labels = (page: Page, role: 'button' | 'img', name: RegExp) =>
  page.getByRole(role, { name }).evaluateAll((all) => all.map((each) => each.ariaLabel!))
const wording = (ms: number) => {
  const minutes = Math.floor(ms / MINUTE_MS)
  return minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)} h ${minutes % 60} min`
}

it('shows ninety days of study as the events on the server tell them', async () => {
  const account = await control.createAccount({ history: { words: 400, days: 90 } })
  const page = await openProfile(account, 'large')
  const events = control.learningEvents(account.accountId)
  const today = learningDay(Date.now(), account.timeZone)
  const yesterday = shiftDay(today, -1)
  const dayOf = ({ at }: { at: string }) => learningDay(at, account.timeZone)
  const msOf = (isWanted: (day: string) => boolean) =>
    events.reduce((sum, event) => sum + (isWanted(dayOf(event)) ? (event.ms ?? 0) : 0), 0)
  const wordsSince = (day: string) =>
    events.filter((event) => event.fact === 'watch' && dayOf(event) >= day).length

  await expect.poll(() => button(page, 'Streak').innerText()).toContain('90 days')
  await expect
    .poll(() => button(page, 'Total study time').innerText())
    .toContain(wording(msOf(() => true)))
  const growth = () => page.getByRole('tabpanel').innerText()
  await expect.poll(growth).toContain(`400\nwords\n+${wordsSince(shiftDay(today, -29))}\n`)
  const mastered = /Mastered\n(\d+)/.exec(await growth())![1]
  await expect
    .poll(() => page.getByRole('group', { name: 'Mastered' }).innerText())
    .toContain(`${mastered} words`)
  await page.getByTestId('vocabulary-trend').locator('circle').waitFor()
  await picture(page, 'profile-growth')

  const firstDay = shiftDay(startOfWeek(today), -77)
  const activeDays = [...new Set(events.map(dayOf))].filter((day) => day >= firstDay)
  await expect
    .poll(() => labels(page, 'button', / Active$/))
    .toEqual(activeDays.map((day) => `${day} Active`))
  await press(page, `${yesterday} Active`)
  await page
    .getByText(`${wording(msOf((day) => day === yesterday))} · +${wordsSince(yesterday)} words`)
    .scrollIntoViewIfNeeded()
  await picture(page, 'profile-heat-map')

  await tab(page, 'This week').click()
  const pastDays = weekFrom(startOfWeek(today)).filter((day) => day < today)
  const barTimes = async () =>
    (await labels(page, 'button', /, Completed$/)).map((label) => label.split(', ').at(-2))
  await expect
    .poll(barTimes)
    .toEqual(pastDays.map((shown) => wording(msOf((day) => day === shown))))
  await picture(page, 'profile-week')

  const due = parseInt(await button(page, /^\d+ due in 7 days$/).innerText())
  await button(page, /^\d+ due in 7 days$/).click()
  await button(page, 'Close').click({ trial: true })
  const columns = page.getByTestId('forecast-bar').locator('../..')
  const sum = async () =>
    (await columns.allInnerTexts()).reduce((all, column) => all + (parseInt(column) || 0), 0)
  await expect.poll(sum).toBe(due)
  await picture(page, 'profile-forecast')
  await press(page, 'Close')

  await press(page, 'Streak')
  await page.getByRole('img', { name: `${today} Today Not completed` }).waitFor()
  await picture(page, 'profile-streak')
  await press(page, 'Previous month')
  await expect.poll(() => labels(page, 'img', /Not completed$/)).toEqual([])
  await expect
    .poll(async () => (await labels(page, 'img', /\d Completed$/)).length)
    .toBeGreaterThanOrEqual(28)
})

/** Reports words as another device of the learner would. Gives the server's answers. */
const learnElsewhere = (page: Page, account: TestAccount, wordIds: readonly string[]) =>
  page.evaluate(
    ({ path, token, words }) =>
      Promise.all(
        words.map(async (word) => {
          const eventId = crypto.randomUUID()
          const resolution = { action: 'advance_no_question', watchCompletion: 'ended' }
          const { ok } = await fetch(path, {
            method: 'POST',
            headers: {
              authorization: `Bearer ${token}`,
              'content-type': 'application/json',
              'idempotency-key': eventId,
            },
            body: JSON.stringify({ ...word, eventId, resolution, reviewedAt: new Date() }),
          })
          return ok
        }),
      ),
    {
      path: `/v1/learning-spaces/${account.spaceId}/learning-events`,
      token: control.accessToken(account),
      words: wordIds.map((id) => ({ identityId: id, clipId: getWord(id)!.clipIds[0] })),
    },
  )

it('leads a new learner to a clip, celebrates the first goal, and shows what was saved', async () => {
  const account = await control.createAccount({ wordbooks: ['N5'] })
  const page = await openProfile(account, 'small')
  await expect.poll(() => button(page, 'Streak').innerText()).toContain('0 days')
  await picture(page, 'profile-new')

  await press(page, 'Start learning')
  const allButOne = loadContent().books[0]!.wordIds.slice(-9)
  await watchToEnd(page)
  expect(await learnElsewhere(page, account, allButOne)).not.toContain(false)
  const sheet = page.getByRole('dialog', { name: 'A new daily habit begins!' })
  expect(await sheet.count()).toBe(0)
  await nextRow(page)
  await button(page, 'Start review').click({ trial: true })
  await expect.poll(() => sheet.getByRole('img', { name: /\d Completed$/ }).count()).toBe(1)
  await expect.poll(() => playingVideos(page)).toEqual([])
  await picture(page, 'profile-celebration')
  await press(page, 'Keep watching')
  await sheet.waitFor({ state: 'detached' })
  await expect.poll(() => playingVideos(page)).toMatchObject([{ shown: true }])

  await page.locator('[aria-label="More"]:not([inert] *):visible').click()
  await press(page, 'Save')
  await button(page, 'Saved').waitFor()
  await page.keyboard.press('Escape')
  await tab(page, 'Me').click()
  await expect.poll(() => button(page, 'Streak').innerText()).toContain('1 day')
  await tab(page, 'Saved').click()
  const tile = page.getByRole('tabpanel').getByRole('button')
  await expect
    .poll(() => tile.locator('img').evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0)
  await picture(page, 'profile-saved')
  await tile.click()
  await shownClip(page).waitFor()
  expect(await sheet.count()).toBe(0)
})
