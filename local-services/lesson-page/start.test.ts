// @vitest-environment jsdom
import { expect, it, vi } from 'vitest'
import { card, exercises } from '@/course/model/cards.fixture'
import { loadCoursePages } from '../api/course/coursePages.ts'
import { environmentWith } from './environment.fixture'

type FrameWindow = Window & typeof globalThis

/** Opens the page as it is served, in a web view that lacks some of what came later. */
async function openWithout(missing: readonly (readonly ['Object' | 'Array.prototype', string])[]) {
  const { lesson: page } = await loadCoursePages()
  // A frame has an `Object` and an `Array` of its own, so deleting from them leaves the test's own
  // intact.
  const view = document.body.appendChild(document.createElement('iframe'))
    .contentWindow as FrameWindow
  for (const [owner, name] of missing)
    Reflect.deleteProperty(owner === 'Object' ? view.Object : view.Array.prototype, name)
  const sent: Record<string, unknown>[] = []
  const postMessage = (text: string) => void sent.push(JSON.parse(text))
  // Has to be there before the page is written, since its scripts choose their way of posting by
  // it.
  Object.assign(view, { ReactNativeWebView: { postMessage } })
  view.document.write(page)
  view.document.close()
  // The first record says that the page listens, so `miveloCourseReceive` exists from here on.
  await vi.waitUntil(() => sent.length > 0)
  const environment = { ...environmentWith(card(exercises.tapComplete)), language: 'zh-Hant' }
  Reflect.get(view, 'miveloCourseReceive')({ type: 'init', environment })
  await vi.waitUntil(() => sent.some(({ type }) => type === 'rendered'))
  return { page: view.document, sent }
}

/**
 * `start.ts` supplies these itself as long as `at` exists.
 */
const SINCE_93 = [
  ['Object', 'hasOwn'],
  ['Array.prototype', 'findLast'],
  ['Array.prototype', 'findLastIndex'],
] as const

it('runs a lesson in a web view of version 92', async () => {
  const { page } = await openWithout(SINCE_93)
  page.querySelector<HTMLElement>('.tiles .tile')!.click()
  // The gap takes the Backspace shortcut once a tile fills it, which shows that the lesson's
  // script really runs.
  await vi.waitUntil(() => page.querySelector('.gap[aria-keyshortcuts=Backspace]'))
})

it('asks for an update of an older one, and lets the learner leave', async () => {
  // `at` is what `start.ts` tests for. Without it the lesson never starts, and the notice posts
  // the `rendered` record that `openWithout` waits for.
  const { page, sent } = await openWithout([...SINCE_93, ['Array.prototype', 'at']])
  expect(page.querySelector('h1')!.textContent).toBe('需要更新')
  page.querySelector('button')!.click()
  expect(sent.at(-1)).toMatchObject({ session: 'session', method: 'exit' })
})
