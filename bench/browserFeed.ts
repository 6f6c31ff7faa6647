/*
 * Times how the feed loops, plays, swipes and answers taps, and sets most results beside a bare
 * page in the same browser context. The bare page's loop and tasks are measured before the
 * application starts; for swipes and taps the two pages then take turns at the front. Swipe times
 * are taken inside the page on its own clock, which keeps the delay of the test driver out of
 * them. The measurements run one after another because they share these two pages.
 */
import type { Page } from 'playwright-core'
import { swipe } from '../e2e/feed.ts'
import { prepareBarePage } from './chromium/bare.ts'
import {
  inBrowser,
  quiet,
  SHOWN,
  SHOWN_VIDEO,
  signedInPhone,
  start,
  timeTap,
} from './chromium/learner.ts'
import { countRenders, rendersOfLitWords, taskTimes, timeLoop } from './chromium/probes.ts'
import { NEXT_CLIP, NEXT_WORD, turnPage } from './chromium/turnPage.ts'
import { type BenchRow, fastestInTurns } from './compare.ts'

const ROUNDS = 6
const SUBTITLE = `[data-testid="subtitle-line"]${SHOWN}`
/** Far enough apart for a clip to be watched to its end, so that leaving it is a review. */
const WATCHED_SWIPES = [NEXT_WORD, NEXT_CLIP, NEXT_WORD, NEXT_WORD, NEXT_WORD]
const TABS = { path: 'Path', center: 'Vocabulary', account: 'Me', home: 'Videos' }

export default () =>
  inBrowser(async (browser) => {
    const first = await signedInPhone(browser)
    const barePath = await prepareBarePage(first)
    const context = first.context()
    await first.close()
    // An init script reaches only pages loaded after it was added, so it has to come before both
    // starts; `rendersOfLitWords` gets its commits from it.
    await context.addInitScript(countRenders)
    const { page: bare } = await start(context, barePath)
    const bareTasks = await taskTimes(bare, () => bare.waitForTimeout(5000))
    const bareLoop = await shortestLoop(bare, '#first')
    // Left playing, `#first` would go on taking processor time while the application is measured.
    // The later rounds use only `#next` and the button.
    await bare.locator('#first').evaluate((video: HTMLVideoElement) => video.pause())
    const { page } = await start(context)
    await quiet(page)
    return [
      {
        name: 'the picture stands at a loop',
        unit: 'ms',
        ours: await shortestLoop(page, SHOWN_VIDEO),
        bare: bareLoop,
      },
      ...(await playing(page, bareTasks[0]!)),
      ...(await swipes(page, bare)),
      ...(await taps(page, bare)),
    ]
  })

const shortestLoop = async (page: Page, video: string) =>
  Math.min(await timeLoop(page, video), await timeLoop(page, video), await timeLoop(page, video))

async function playing(page: Page, bareTask: number): Promise<BenchRow[]> {
  // Sorted upwards for the median below: of 7 counts index 3 is taken, of 8 index 4, the upper of
  // the middle two.
  const renders = (await rendersOfLitWords(page, SUBTITLE, 5000)).sort((a, b) => a - b)
  const tasks = await taskTimes(page, async () => {
    for (const next of WATCHED_SWIPES) {
      await turnPage(page, next)
      await page.waitForTimeout(3600)
    }
  })
  const long = tasks.filter((ms) => ms > 50).length
  return [
    {
      name: `longest task in 20 s of playing and swiping (${long} over 50 ms)`,
      unit: 'ms',
      ours: tasks[0]!,
      bare: bareTask,
      goal: '50 ms',
    },
    {
      name: `another word lighting up (${renders.length} times in 5 s) usually draws`,
      unit: 'components',
      ours: renders[renders.length >> 1]!,
      goal: 'the lit words',
    },
  ]
}

async function swipes(page: Page, bare: Page): Promise<BenchRow[]> {
  const seen: Awaited<ReturnType<typeof timeSwipe>>[] = []
  const times = await fastestInTurns(
    async () => {
      await page.bringToFront()
      await quiet(page)
      seen.push(await timeSwipe(page))
      return seen.at(-1)!.afterLift
    },
    () => bare.bringToFront().then(() => timeBarePlay(bare)),
    ROUNDS,
  )
  const afterSlide = Math.max(...seen.map((each) => each.afterSlide))
  const emptyFrames = seen.reduce((sum, each) => sum + each.emptyFrames, 0)
  return [
    { name: 'lifted finger to the next clip moving', unit: 'ms', ...times },
    {
      name: 'settled swipe to the next clip moving, at worst',
      unit: 'ms',
      ours: Math.max(0, afterSlide),
      bare: times.bare,
      goal: '17 ms more',
    },
    { name: 'without a picture meanwhile', unit: 'frames', ours: emptyFrames, goal: '0' },
  ]
}

async function timeSwipe(page: Page) {
  // The finger stays down until `lift` is called, which leaves time to put the listener into the
  // page first.
  const lift = await swipe(page, { ...NEXT_WORD, release: false })
  const timing = await page.evaluateHandle((selector) => {
    const left = document.querySelector(selector)
    async function follow(liftedAt: number) {
      let arrivesAt: number | undefined
      for (let emptyFrames = 0; ;) {
        await new Promise(requestAnimationFrame)
        // CSS transitions and CSS animations are subclasses of Animation, so comparing the
        // constructor leaves only those that a script started.
        const slide = document.getAnimations().find((each) => each.constructor === Animation)
        // The first slide found fixes the arrival, its duration counted from the lift. Lifted at
        // 1000 with 250 ms to slide, it arrives at 1250; a clip that moves at 1230 gives 230 after
        // the lift and -20 after the slide. If that is the worst round, the row shows 0.
        arrivesAt ??= slide && liftedAt + Number(slide.effect!.getTiming().duration)
        const video = document.querySelector<HTMLVideoElement>(selector)
        if (video === left) continue
        // No video element, or one without a frame for its position, counts as empty; a paused one
        // that has its picture does not.
        if (!video || video.readyState < video.HAVE_CURRENT_DATA) emptyFrames += 1
        else if (!video.paused) {
          const movesAt = await new Promise<number>((resolve) =>
            video.requestVideoFrameCallback(resolve),
          )
          const afterSlide = movesAt - (arrivesAt ?? liftedAt)
          return { afterLift: movesAt - liftedAt, afterSlide, emptyFrames }
        }
      }
    }
    const lifted = new Promise<Event>((resolve) =>
      addEventListener('touchend', resolve, { capture: true, once: true }),
    )
    // Wrapped in an object because `evaluateHandle` would wait for a bare promise, and this one
    // settles only after the lift below.
    return { result: lifted.then(({ timeStamp }) => follow(timeStamp)) }
  }, SHOWN_VIDEO)
  await lift()
  return timing.evaluate(({ result }) => result)
}

const timeBarePlay = (bare: Page) =>
  bare.locator('#next').evaluate(async (video: HTMLVideoElement) => {
    const nextFrame = () =>
      new Promise<number>((resolve) => video.requestVideoFrameCallback(resolve))
    video.currentTime = 0
    await new Promise((resolve) => video.addEventListener('seeked', resolve, { once: true }))
    // Gives the picture of the seek time to be shown, or its frame could be taken for the first
    // one of playing.
    await new Promise((resolve) => setTimeout(resolve, 300))
    const from = performance.now()
    void video.play()
    const movesAt = await nextFrame()
    video.pause()
    return movesAt - from
  })

async function taps(page: Page, bare: Page): Promise<BenchRow[]> {
  const bareTap = async () => {
    const ms = await timeTap(bare, 'button', 'p')
    // The second tap hides the card again, as `timeTap` throws when its result is there before the
    // tap.
    await bare.locator('button').tap()
    return ms
  }
  const rows: BenchRow[] = []
  async function measure(name: string, tap: () => Promise<number>): Promise<void> {
    const inFront = () => page.bringToFront().then(tap)
    rows.push({ name, unit: 'ms', goal: '100 ms', ...(await fastestInTurns(inFront, bareTap, 4)) })
  }

  await measure('tap on a word to its card', async () => {
    await turnPage(page, NEXT_WORD) // to a word that hasn't been looked up
    await quiet(page)
    const card = '[data-testid="word-explanation-card"]'
    const ms = await timeTap(page, `${SUBTITLE} [role="button"]`, card)
    await page.keyboard.press('Escape')
    await page.locator(card).waitFor({ state: 'detached' })
    return ms
  })
  for (const [key, label] of Object.entries(TABS)) {
    await measure(`press on "${label}" to its page`, async () => {
      // Starts from another tab, so that the wanted page isn't shown yet: "Me" before "Videos",
      // and "Videos" before the other three.
      await page.tap(tabNamed(key === 'home' ? 'Me' : 'Videos'))
      await quiet(page)
      return timeTap(page, tabNamed(label), `[data-testid="tab-page-${key}"]`)
    })
  }
  return rows
}

/** Not by role: that search styles the hidden pages too, which the press would then have to undo. */
const tabNamed = (label: string) => `[role="tab"][aria-label="${label}"]`
