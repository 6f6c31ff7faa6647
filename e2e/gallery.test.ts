import { join } from 'node:path'
import type { CDPSession, Page } from 'playwright-core'
import { expect, it, onTestFinished } from 'vitest'
import { root } from '../scripts/build.ts'
import { openApp, openBrowser, PHONES, visit } from './learner.ts'

const PICTURES = join(root, 'e2e', 'screenshots', 'gallery')

/** Each language on each phone and in each theme; all combinations would tell no more. */
const LOOKS = [
  { phone: 'small', theme: 'light', language: 'en' },
  { phone: 'small', theme: 'dark', language: 'zh-CN' },
  { phone: 'small', theme: 'light', language: 'zh-Hant' },
  { phone: 'large', theme: 'dark', language: 'en' },
  { phone: 'large', theme: 'light', language: 'zh-CN' },
  { phone: 'large', theme: 'dark', language: 'zh-Hant' },
] as const

/** Some six hundred pictures take minutes on a busy machine. Only a hang takes this long. */
const timeout = 20 * 60_000

it('draws every component whole, with a name for each control', { timeout }, async () => {
  const faults = await Promise.all(LOOKS.map(lookThrough))
  expect(faults.flat()).toEqual([])
})

async function lookThrough({ phone, theme, language }: (typeof LOOKS)[number]): Promise<string[]> {
  const browser = await openBrowser() // one each: a browser takes its pictures one after the other
  onTestFinished(() => browser.close())
  const context = await browser.newContext({
    viewport: PHONES[phone],
    reducedMotion: 'reduce', // so that the same picture comes out each time
    ignoreHTTPSErrors: true,
  })
  // The names alone: all components at once are more than a busy machine draws in a minute.
  const page = await openApp(context, `/gallery?theme=${theme}&language=${language}&component=none`)
  const accessibility = await context.newCDPSession(page)
  const faults: string[] = []
  let shown = 'everything'
  const report = (fault: string) => faults.push(`${shown}: ${fault}`)
  page.on('pageerror', (error) => report(error.message))

  await page.getByTestId('gallery').waitFor()
  const components = await page
    .locator('[data-testid^="gallery-"]')
    .evaluateAll((all) => all.map(({ dataset }) => dataset.testid!.slice('gallery-'.length)))
  expect(components.length).toBeGreaterThan(1)
  await page.addStyleTag({ content: UNROLLED })
  for (const component of components) {
    shown = `${component}, ${phone} ${theme} ${language}`
    await showOnly(page, { theme, language, component })
    for (const fault of await page.evaluate(findDrawingFaults)) report(fault)
    for (const fault of await findNamelessControls(accessibility)) report(fault)
    const path = join(PICTURES, `${shown}.png`)
    await page.screenshot({ path, fullPage: true, animations: 'disabled' })
  }
  return faults
}

/** Lets the page grow with the gallery, so that a picture holds all of it. */
const UNROLLED = `
  html, body, #root, :has([data-testid="gallery"]), [data-testid="gallery"] {
    width: 100% !important;
    height: auto !important;
    min-height: 0 !important;
    flex: none !important;
    position: static !important;
    overflow: visible !important;
    transform: none !important;
  }
`

/** Within the running application: loading it anew for each picture would take minutes. */
async function showOnly(page: Page, query: { component: string; [name: string]: string }) {
  await visit(page, `/gallery?${new URLSearchParams(query)}`)
  await page.waitForFunction((component) => {
    const sections = document.querySelectorAll<HTMLElement>('[data-testid^="gallery-"]')
    return sections.length === 1 && sections[0]!.dataset.testid === `gallery-${component}`
  }, query.component)
  await page.evaluate(comeToRest)
}

/** Runs in the page. Some things measure themselves first, and some are drawn when there is time. */
async function comeToRest() {
  const QUIET_FRAMES = 3
  const MOST_FRAMES = 40 // some things never rest
  let quiet = 0
  const changes = new MutationObserver(() => (quiet = 0))
  changes.observe(document.body, { subtree: true, childList: true, attributes: true })
  await document.fonts.ready
  for (let frame = 0; frame < MOST_FRAMES && quiet < QUIET_FRAMES; frame++) {
    quiet++
    await new Promise((next) =>
      requestAnimationFrame(() => requestIdleCallback(next, { timeout: 500 })),
    )
  }
  changes.disconnect()
}

/** Runs in the page. A state whose title says that its text is too long may cut it. */
function findDrawingFaults(): string[] {
  const faults: string[] = []
  const section = document.querySelector('[data-testid^="gallery-"]')!
  for (const state of [...section.children].slice(1)) {
    const [title, ...drawn] = [...state.children]
    const name = `"${title!.textContent}"`
    const opened = document.querySelector('[aria-modal="true"]')
    if (!opened && !drawn.some((part) => part.getBoundingClientRect().height > 0))
      faults.push(`${name} draws nothing`)
    const broken = state.querySelector('[data-testid="fault"]')
    if (broken) faults.push(`${name} fails with ${broken.textContent}`)
    if (/too long/.test(name)) continue
    const texts = document.createTreeWalker(opened ?? state, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const text = texts.currentNode as Text
      // Skips hidden texts: the back of a card, for example, scrolls only once it is turned over.
      if (text.parentElement!.closest('[inert][aria-hidden="true"]')) continue
      // Word by word: the space at the end of a line may hang over its edge.
      const words = [...text.data.matchAll(/\S+/g)]
      if (words.some(({ index, 0: word }) => isCut(text, index, index + word.length)))
        faults.push(`${name} cuts "${text.data}"`)
    }
  }
  return faults

  function isCut(text: Text, start: number, end: number): boolean {
    const range = document.createRange()
    range.setStart(text, start)
    range.setEnd(text, end)
    const { left, right } = range.getBoundingClientRect()
    let { top, bottom } = range.getBoundingClientRect()
    const own = text.parentElement!
    // Glyphs reach a little beyond the height of their line, and nobody sees that cut.
    const reach = parseFloat(getComputedStyle(own).fontSize) / 4
    if (left < -1 || right > innerWidth + 1 || own.scrollWidth > own.clientWidth + 1) return true
    for (let box = own; box !== section && box.parentElement; box = box.parentElement) {
      const { overflowX, overflowY } = getComputedStyle(box)
      if (overflowX === 'visible') continue
      const edge = box.getBoundingClientRect()
      if (/auto|scroll/.test(overflowY)) {
        // What lies beyond the ends of a list can be scrolled into it.
        top = Math.min(Math.max(top, edge.top), edge.bottom)
        bottom = Math.min(Math.max(bottom, edge.top), edge.bottom)
        continue
      }
      if (left < edge.left - 1 || right > edge.right + 1) return true
      if (top < edge.top - reach || bottom > edge.bottom + reach) return true
    }
    return false
  }
}

const CONTROLS =
  /^(button|link|switch|radio|checkbox|textbox|searchbox|tab|slider|progressbar|menuitem)$/

/** Asks what a screen reader is told. */
async function findNamelessControls(session: CDPSession): Promise<string[]> {
  const { nodes } = await session.send('Accessibility.getFullAXTree')
  return nodes.flatMap(({ ignored, role, name, childIds = [], properties = [] }) => {
    const kind = String(role?.value)
    if (ignored) return []
    if (CONTROLS.test(kind)) return name?.value ? [] : [`a ${kind} without a name`]
    // Windows take the focus too, and so do the empty ends that keep it inside them.
    const isPart = /^(RootWebArea|dialog|alertdialog)$/.test(kind) || childIds.length === 0
    const takesFocus = properties.some((one) => one.name === 'focusable' && one.value.value)
    return takesFocus && !isPart ? [`a pressable ${kind} without a role`] : []
  })
}
