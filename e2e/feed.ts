import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { clickAtRest } from './learner.ts'

/** The page of the feed that the learner sees. The pagers make the others inert. */
export const shownClip = (page: Page) =>
  page.locator('[data-testid="clip-stage"]:not([inert] *):visible')

/** The videos that are running, wherever they are. */
export const playingVideos = (page: Page) =>
  page.evaluate(() =>
    [...document.querySelectorAll('video')]
      .filter((video) => !video.paused)
      .map((video) => ({ shown: !video.closest('[inert]'), muted: video.muted })),
  )

/** Moves one row on. A move that comes while the pager slides is lost, and is made again. */
export async function nextRow(
  page: Page,
  move: () => Promise<unknown> = () => page.keyboard.press('ArrowDown'),
): Promise<void> {
  const before = await shownClip(page).elementHandle()
  const isLeft = (stage: Element | null) => !stage?.isConnected || !!stage.closest('[inert]')
  // With patience: a second move on top of one that worked would go too far, or close a sheet.
  const hasMoved = async () => {
    await move()
    return page.waitForFunction(isLeft, before, { timeout: 5_000 }).then(
      () => true,
      () => false,
    )
  }
  await expect.poll(hasMoved).toBe(true)
}

type Swipe = { x?: number; y?: number; release?: boolean; flick?: boolean }

/** Between two moves of a finger that flicks. The browser goes by the times that they name. */
const FLICK_STEP_S = 0.008

/** Moves a finger from the middle of the picture. Without `release`, returns what lifts it. */
export async function swipe(page: Page, { x = 0, y = 0, release = true, flick }: Swipe) {
  const { width, height } = page.viewportSize()!
  const session = await page.context().newCDPSession(page)
  let timestamp = Date.now() / 1000
  const send = (
    type: 'touchStart' | 'touchMove' | 'touchEnd',
    touchPoints: { x: number; y: number }[],
  ) =>
    session.send('Input.dispatchTouchEvent', {
      type,
      touchPoints,
      ...(flick && { timestamp: (timestamp += FLICK_STEP_S) }),
    })
  const touch = (type: 'touchStart' | 'touchMove', share: number) =>
    send(type, [{ x: width / 2 + x * (share - 0.5), y: height * 0.4 + y * (share - 0.5) }])
  await touch('touchStart', 0)
  for (const share of [0.1, 0.3, 0.6, 1]) await touch('touchMove', share)
  const lift = async () => {
    await send('touchEnd', [])
    await session.detach()
  }
  if (release) await lift()
  return lift
}

/** Until the clip on the screen has reached its end, where it begins again. */
export async function watchToEnd(page: Page): Promise<void> {
  await expect.poll(() => playingVideos(page)).toMatchObject([{ shown: true }])
  await shownClip(page)
    .locator('video')
    .evaluate(async (video: HTMLVideoElement) => {
      for (let furthest = 0; video.currentTime >= furthest;) {
        furthest = video.currentTime
        await new Promise(requestAnimationFrame)
      }
    })
}

/** From the day's plan, which opens over the feed. */
export async function startReview(page: Page, { words }: { words: number }): Promise<void> {
  await page.locator('[data-testid="feed-task-capsule"]:not([inert] *):visible').click()
  await clickAtRest(page.getByText(`Start review · ${words} words`))
}

/** Holds the picture until something has opened, however long a busy machine takes to notice. */
export async function holdClip(page: Page): Promise<void> {
  await shownClip(page).hover()
  await page.mouse.down()
  await page.getByRole('dialog').waitFor()
  await page.mouse.up()
}
