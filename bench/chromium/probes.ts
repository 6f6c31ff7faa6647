import type { Page } from 'playwright-core'

type TraceEvent = {
  name: string
  pid: number
  tid: number
  tdur?: number
  args?: { name?: string }
}

/** The processor time of each task of the main thread, longest first. A busy machine adds little to it. */
export async function taskTimes(page: Page, work: () => Promise<void>): Promise<number[]> {
  const browser = page.context().browser()!
  await browser.startTracing(page, { categories: ['disabled-by-default-devtools.timeline'] })
  await work()
  const trace = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] }
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid}:${tid}`
  const mainThreads = new Set(
    trace.traceEvents.filter(({ args }) => args?.name === 'CrRendererMain').map(threadOf),
  )
  return trace.traceEvents
    .filter((event) => event.name === 'RunTask' && mainThreads.has(threadOf(event)))
    .map(({ tdur = 0 }) => tdur / 1000)
    .sort((a, b) => b - a)
}

type Fiber = {
  flags: number
  child: Fiber | null
  sibling: Fiber | null
  alternate: Fiber | null
}

/** An init script. Makes React tell, as it would its developer tools, how many components each commit drew. */
export function countRenders(): void {
  const PERFORMED_WORK = 1
  const drawnIn = (fiber: Fiber): number => {
    let count = fiber.flags & PERFORMED_WORK
    if (fiber.child === fiber.alternate?.child) return count
    for (let child = fiber.child; child; child = child.sibling) count += drawnIn(child)
    return count
  }
  const hook = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot(_renderer: number, { current }: { current: Fiber }) {
      dispatchEvent(new CustomEvent('commit', { detail: () => drawnIn(current) }))
    },
  }
  Object.assign(window, { __REACT_DEVTOOLS_GLOBAL_HOOK__: hook })
}

/** For each commit in this time that changed the subtitle, the components that it drew. Needs `countRenders`. */
export const rendersOfLitWords = (page: Page, subtitle: string, ms: number) =>
  page.locator(subtitle).evaluate(async (line, duration) => {
    const counts: number[] = []
    const changes = new MutationObserver(() => {})
    changes.observe(line, { subtree: true, attributes: true, childList: true })
    const signal = AbortSignal.timeout(duration)
    const note = (event: Event) => {
      if (changes.takeRecords().length > 0)
        counts.push((event as CustomEvent<() => number>).detail())
    }
    addEventListener('commit', note, { signal })
    await new Promise((resolve) => signal.addEventListener('abort', resolve))
    changes.disconnect()
    return counts
  }, ms)

/** How long the picture stands when a playing video begins again. */
export const timeLoop = (page: Page, selector: string) =>
  page.locator(selector).evaluate(async (video: HTMLVideoElement) => {
    const nextFrame = () =>
      new Promise<VideoFrameCallbackMetadata>((resolve) =>
        video.requestVideoFrameCallback((_, frame) => resolve(frame)),
      )
    let last = await nextFrame()
    let first = await nextFrame()
    while (first.mediaTime >= last.mediaTime) [last, first] = [first, await nextFrame()]
    // The first frame is shown when the seek ends, and stands again until the sound has started.
    const second = await nextFrame()
    return Math.max(
      first.expectedDisplayTime - last.expectedDisplayTime,
      second.expectedDisplayTime - first.expectedDisplayTime,
    )
  })

/** What the page holds on to once its garbage is collected. */
export async function footprint(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  await session.send('HeapProfiler.collectGarbage') // what finalizers have let go meanwhile
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  const { nodes } = await session.send('Memory.getDOMCounters')
  await session.detach()
  return { heap: usedSize / 2 ** 20, nodes, videos: await page.locator('video').count() }
}
