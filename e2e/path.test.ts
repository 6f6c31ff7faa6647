import type { Locator, Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { publishedLesson } from '../local-services/api/course/publishedCourse.ts'
import { swipe } from './feed.ts'
import { clickAtRest, newPhone, picture, press, standStill, tab } from './learner.ts'
import { answer, lessonPage, pressIn } from './lesson.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signIn } from './signIn.ts'

const browser = await setUpBrowser()

const nodes = (page: Page) => page.locator('[role="button"][data-testid^="path-node-"]')
const currentNode = (page: Page) => nodes(page).and(page.locator('[aria-selected="true"]'))
const popover = (page: Page) => page.getByTestId('path-lesson-popover')
const pressId = (page: Page, testId: string) => clickAtRest(page.getByTestId(testId))
const gone = (page: Page, testId: string) => page.getByTestId(testId).waitFor({ state: 'detached' })

async function openPhone(size: 'small' | 'large') {
  const { page } = await newPhone(browser, { size })
  await page.getByTestId('startup-artwork').waitFor({ state: 'detached' })
  return page
}

async function openPath(page: Page): Promise<void> {
  await tab(page, 'Path').click()
  await page.getByTestId('path-start-cue').waitFor()
}

async function chooseStage(page: Page, stage: string, { asks = false } = {}): Promise<void> {
  await press(page, 'Choose a stage')
  await page.getByTestId(`course-level-mivelo-basic:${stage}`).click({ position: { x: 24, y: 24 } })
  if (asks) await pressId(page, 'course-stage-confirm')
  await gone(page, 'course-selection-modal')
}

/** Notes down what the device is asked to vibrate, and each tone that is started. */
async function listen(page: Page) {
  await page.evaluate(() => {
    const heard = { vibrations: [] as unknown[], tones: [] as number[] }
    const { start } = OscillatorNode.prototype
    OscillatorNode.prototype.start = function (when) {
      heard.tones.push(Math.round(this.frequency.value))
      start.call(this, when)
    }
    navigator.vibrate = (pattern) => heard.vibrations.push(pattern) > 0
    Object.assign(window, { heard })
  })
  return () => page.evaluate<{ vibrations: unknown[]; tones: number[] }>('heard')
}

/** Scrolls down by finger, so slowly that the path follows each move before the finger leaves. */
async function scrollUntil(page: Page, isThere: () => Promise<boolean>): Promise<void> {
  const content = page.getByTestId('learning-path-list').locator(':scope > *').first()
  const session = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: object[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: touchPoints as [] })
  while (!(await isThere())) {
    await touch('touchStart', { x: 180, y: 480 })
    for (let y = 460; y > 240 && !(await isThere()); y -= 20) {
      await touch('touchMove', { x: 180, y })
      await content.evaluate(standStill)
    }
    await touch('touchEnd')
  }
  await session.detach()
}

it('a guest scrolls through the units, looks into a chapter, changes the stage, and is asked to sign in', async () => {
  const page = await openPhone('small')
  await openPath(page)
  await picture(page, 'path-first-stage')
  const header = page.getByTestId('path-unit-current')
  const heard = await listen(page)
  const ticks = async () => (await heard()).vibrations.filter((length) => length === 5).length

  await currentNode(page).click()
  await popover(page).waitFor()
  // From above the node: the popover lies under it, and a finger on that closes nothing.
  await swipe(page, { y: 200 })
  await gone(page, 'path-lesson-popover')
  await scrollUntil(page, async () => (await ticks()) > 0)
  await header.getByText('Get to know katakana').waitFor()

  const asked: string[] = []
  page.on('request', (request) => asked.push(request.url()))
  await press(page, 'What you’ll learn')
  await page.getByText('Sign in to see what it teaches').waitFor()
  await page.keyboard.press('Escape')
  await gone(page, 'chapter-guide')
  expect(asked.filter((url) => /access|packages/.test(url))).toEqual([])

  await press(page, 'Choose a stage')
  await press(page, 'See details of Beginner')
  await page.getByRole('dialog', { name: 'Beginner' }).waitFor()
  await picture(page, 'path-stage-details')
  await page.keyboard.press('Escape')
  await gone(page, 'course-stage-details-dialog')
  await pressId(page, 'course-selection-close')
  await gone(page, 'course-selection-modal')

  await chooseStage(page, 'advanced', { asks: true })
  await page.getByTestId('path-stage-end-card').waitFor()
  await picture(page, 'path-last-stage')
  await chooseStage(page, 'beginner')
  await picture(page, 'path-middle-stage')
  await chooseStage(page, 'advanced')
  await page.getByTestId('path-stage-end-card').waitFor()
  expect(await ticks()).toBe(1)

  await currentNode(page).press('Enter')
  await press(page, 'Start lesson')
  await page.getByRole('dialog', { name: 'Sign in or sign up' }).waitFor()
  await gone(page, 'path-lesson-popover')
})

it('a popover stands under its node in a wide window too', async () => {
  const page = await openPhone('large')
  await page.setViewportSize({ width: 1280, height: 800 })
  await openPath(page)
  await currentNode(page).click()
  const middleOf = async (part: Locator) => {
    const { x, width } = (await part.boundingBox())!
    return x + width / 2
  }
  const distance = async () => (await middleOf(popover(page))) - (await middleOf(currentNode(page)))
  await expect.poll(distance).toBeCloseTo(0, -1)
})

it('a learner jumps ahead, retries a refused lesson, finishes it, and is led on to the next', async () => {
  const page = await openPhone('large')
  await signIn(page)
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await openPath(page)
  await chooseStage(page, 'beginner')
  const nodeId = async (index: number) =>
    (await nodes(page).nth(index).getAttribute('data-testid'))!.slice('path-node-'.length)
  const [first, target, next] = [await nodeId(0), await nodeId(3), await nodeId(4)]

  await currentNode(page).click()
  await press(page, 'See what you’ll learn')
  await page.getByRole('button', { name: 'Play “こんにちは”' }).nth(1).waitFor()
  await picture(page, 'path-chapter-guide')
  await press(page, 'Back to Path')

  const askToJump = async () => {
    await pressId(page, `path-node-${target}`)
    await pressId(page, `path-lesson-${target}`)
    await page.getByTestId('course-lesson-jump-dialog').getByText(/\b3\b/).waitFor()
  }
  await askToJump()
  await pressId(page, 'course-lesson-jump-cancel')
  await gone(page, 'course-lesson-jump-dialog')
  await page.locator(`[data-testid="path-node-${target}"]:focus`).waitFor()
  await askToJump()
  services.control.plan({ path: '/v1/course-web/sessions/*', status: 403 })
  await pressId(page, 'course-lesson-jump-confirm')
  const retry = popover(page).getByRole('button', { name: /couldn’t open, Retry$/ })
  await retry.waitFor()
  await gone(page, 'course-lesson-jump-dialog')
  await picture(page, 'path-refused-lesson')
  expect(await page.getByTestId(`path-node-skipped-badge-${first}`).count()).toBe(0)
  services.control.clearPlans()
  await retry.click()

  const lesson = lessonPage(page)
  await gone(page, 'course-entry-loader')
  for (const card of publishedLesson(target).cards) {
    await lesson.getByRole('heading', { name: card.title, exact: true }).waitFor()
    await answer(page, card)
    if (card.category === 'exercise') await pressIn(lesson, 'Check')
    await pressIn(lesson, 'Continue')
  }
  await lesson.getByRole('heading', { name: 'A perfect lesson!' }).waitFor()
  const heard = await listen(page)
  await pressIn(lesson, 'Continue')

  // The ring stays on the finished node while it is celebrated.
  await page.getByTestId(`path-node-${target}`).getByTestId('path-progress-ring').waitFor()
  await page.getByTestId(`path-node-done-badge-${target}`).waitFor()
  await page.getByTestId('path-start-cue').waitFor()
  await expect.poll(() => currentNode(page).getAttribute('data-testid')).toBe(`path-node-${next}`)
  // The cue "next".
  await expect.poll(heard).toMatchObject({ tones: expect.arrayContaining([587, 784]) })
  await page.getByTestId(`path-node-skipped-badge-${first}`).waitFor({ state: 'attached' })
  await expect.poll(() => placeInList(page)).toBeCloseTo(0.28, 1)
  await picture(page, 'path-after-a-lesson')

  await page.reload()
  await openPath(page)
  await expect.poll(() => placeInList(page)).toBeCloseTo(0.28, 1)
})

/** Where the current node's row lies: 0 at the top of the list, 1 at its bottom. */
function placeInList(page: Page): Promise<number> {
  return currentNode(page).evaluate((node) => {
    const list = node.closest('[data-testid="learning-path-list"]')!
    const row = [...list.firstElementChild!.children].find((cell) => cell.contains(node))!
    const [outer, inner] = [list.getBoundingClientRect(), row.getBoundingClientRect()]
    return (inner.top - outer.top) / (outer.height - inner.height)
  })
}

/** For gestures that are told apart by their timing, which a busy machine can spoil. */
async function repeatUntil(result: Locator, gesture: () => Promise<unknown>): Promise<void> {
  const hasWorked = async () => {
    await gesture()
    return result.waitFor({ timeout: 8_000 }).then(
      () => true,
      () => false,
    )
  }
  await expect.poll(hasWorked).toBe(true)
}

it('the kana chart writes a kana, follows a swipe, and keeps its switch and its counts', async () => {
  const page = await openPhone('small')
  await openPath(page)
  await press(page, 'Kana chart')
  const strokes = page.getByTestId('kana-stroke-canvas').locator('path[stroke-dasharray]')
  const tint = () => page.getByTestId('kana-tint-し').evaluate((layer) => layer.style.opacity)

  await pressId(page, 'kana-cell-し')
  await expect.poll(() => strokes.count()).toBe(1)
  await press(page, 'Switch kana')
  await expect.poll(() => strokes.count()).toBe(3)
  await expect
    .poll(() => strokes.last().evaluate((path) => getComputedStyle(path).strokeDashoffset))
    .toBe('0px')
  expect(await page.getByTestId('kana-stroke-character').innerText()).toBe('し')
  await picture(page, 'kana-strokes')
  await page.keyboard.press('Escape')
  await gone(page, 'kana-stroke-dialog')
  await expect.poll(tint).toBe('0.2')

  await swipe(page, { x: 260 }) // no page lies there, and it isn't the browser's way back
  await repeatUntil(page.getByRole('tab', { name: 'Voiced', selected: true }), async () => {
    await tab(page, 'Basic').click()
    const lift = await swipe(page, { x: -260, release: false })
    await page.waitForTimeout(300) // a finger that rests: a fling this fast can pass a page
    await lift()
  })
  const katakana = (checked: boolean) => page.getByRole('switch', { checked })
  await repeatUntil(katakana(true), () => page.getByTestId('kana-katakana-switch').dblclick())
  await page.getByTestId('kana-cell-が').getByText('ガ').waitFor()
  await picture(page, 'kana-chart')

  await page.reload()
  await openPath(page)
  await press(page, 'Kana chart')
  await katakana(true).press('Space')
  await katakana(false).waitFor()
  await expect.poll(tint).toBe('0.3')
})
