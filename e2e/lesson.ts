/*
 * Plays a lesson card by card, with the published lesson as the answer sheet. playToEnd waits for
 * each card, has `answer` do what its activity asks for, and then checks it and moves on. Cards
 * and their options are found by their position in the published data, so the screen has to show
 * them in that order. Most steps happen inside the lesson's frame, while keys and raw touches go
 * through the page around it.
 */
import type { FrameLocator, Page } from 'playwright-core'
import { publishedLesson } from '../local-services/api/course/publishedCourse.ts'
import type { CourseCard, CourseChoice } from '../src/course/model/CourseCard.ts'
import { kanaStrokeImage } from '../src/course/syllabary/kanaStrokeImage.ts'
import { clickAtRest, picture } from './learner.ts'

/**
 * Looks for the frame only when it is used, so it can be made before a lesson is open and still
 * works after a reload.
 */
export const lessonPage = (page: Page) => page.getByTestId('course-webview').contentFrame()

/** Slowly: of two quick presses, the lesson takes the second for that of a double tap. */
export const pressIn = (lesson: FrameLocator, name: string) =>
  lesson.getByRole('button', { name, exact: true }).click({ delay: 300 })

export async function startLesson(page: Page, nodeId: string): Promise<void> {
  await page.getByTestId(`path-node-${nodeId}`).click()
  await clickAtRest(page.getByTestId('course-start'))
}

/**
 * The progress counts finished cards, so it equals the index: 0 on the first card, 1 on the
 * second. The heading is checked too, and the loader lies outside the frame, so it is looked for
 * on the page.
 */
export async function untilCard(page: Page, lessonId: string, index: number): Promise<void> {
  const lesson = lessonPage(page)
  await lesson.locator(`[role=progressbar][aria-valuenow="${index}"]`).waitFor()
  await lesson
    .getByRole('heading', { name: publishedLesson(lessonId).cards[index]!.title, exact: true })
    .waitFor()
  await page.getByTestId('course-entry-loader').waitFor({ state: 'detached' })
}

/** Answers the first question wrongly once, and all others rightly. */
export async function playToEnd(page: Page, lessonId: string): Promise<void> {
  const lesson = lessonPage(page)
  const { cards } = publishedLesson(lessonId)
  // Undefined if the lesson has no such card, and then nothing is answered wrongly.
  const missed = cards.find(({ activity }) => activity?.kind === 'choice')
  for (const [index, card] of cards.entries()) {
    await untilCard(page, lessonId, index)
    if (card === missed) {
      // The first Enter checks the answer, the second clears the result. The same card is then
      // answered again, rightly, by the steps below.
      await answer(page, card, { wrong: true })
      await page.keyboard.press('Enter')
      await lesson.locator('footer[data-grade=wrong]').waitFor()
      await picture(page, `lesson-wrong-answer-${cards.length}`)
      await page.keyboard.press('Enter')
    }
    await answer(page, card)
    // A written kana is graded without a key, while the other exercises need Enter to be checked.
    if (card.category === 'exercise' && card.activity?.kind !== 'write')
      await page.keyboard.press('Enter')
    if (card.category === 'exercise') await lesson.locator('footer[data-grade=right]').waitFor()
    if (card.activity?.kind === 'write') await lesson.locator('footer .action').tap()
    else await page.keyboard.press('Enter')
  }
  await lesson.getByText('Lesson complete!').waitFor()
}

/** Does with a finger what the card asks for, and stops before it is checked. */
export async function answer(
  page: Page,
  { activity }: CourseCard,
  { wrong = false } = {},
): Promise<void> {
  const lesson = lessonPage(page)
  // A tile is found by its token's place in the list: with tokens a, b, c and ids c, a, it presses
  // the third tile and then the first. Tiles must therefore keep their places once used.
  const tapTiles = async (tokens: readonly { id: string }[], ids: readonly string[]) => {
    for (const id of ids)
      await lesson
        .locator('.tiles .tile')
        .nth(tokens.findIndex((token) => token.id === id))
        .click()
  }
  // With options a and b, of which b is right, this presses b, or a if `wrong` is set. It counts
  // from the first option on the screen, so only those of the current gap may be there.
  const choose = ({ options, correctOptionId }: CourseChoice) =>
    lesson
      .locator('.option')
      .nth(options.findIndex(({ id }) => (id === correctOptionId) !== wrong))
      .click()
  // A card without an activity matches no case: there is nothing to do, and the caller just goes
  // on.
  switch (activity?.kind) {
    case 'choice':
      return choose(activity)
    case 'gapSelect':
      for (const gap of activity.gaps) await choose(gap)
      return
    case 'tapComplete':
      return tapTiles(
        activity.tokens,
        activity.gaps.map(({ correctTokenId }) => correctTokenId),
      )
    case 'wordOrder':
      return tapTiles(activity.tokens, activity.acceptedOrders![0]!)
    case 'write':
      return trace(page, activity.tracingId)
    case 'flashcard':
      return pressIn(lesson, 'Show the answer')
  }
}

async function trace(page: Page, kana: string): Promise<void> {
  const pad = lessonPage(page).locator('.tracing svg')
  await pad.hover() // waits until the card stands still
  const { x, y, width } = (await pad.boundingBox())!
  // Playwright's touchscreen can only tap, so the strokes are sent as raw touch events through the
  // browser's own protocol.
  const session = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove', [across, down]: readonly [number, number]) =>
    session.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: [{ x: x + (across * width) / 109, y: y + (down * width) / 109 }],
    })
  // Points are given on a square 109 wide and scaled to the pad: on a pad 218 wide that starts at
  // 20, a point at 50 lands at 120. Each stroke is one touch, put down and lifted again.
  for (const { points } of kanaStrokeImage(kana)!.metrics) {
    await touch('touchStart', points[0]!)
    // Every fourth point is enough, but the last is never left out, so that the stroke is
    // complete. Of ten points, those at 3, 7 and 9 are sent.
    for (const point of points.filter((_, at) => at % 4 === 3 || at === points.length - 1))
      await touch('touchMove', point)
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }
  await session.detach()
}
