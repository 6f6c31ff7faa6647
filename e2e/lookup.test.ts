/*
 * Follows a word from the subtitle of a clip to its card, its full entry and related words, and
 * checks which sounds are really played. All tests share one signed-in page, and the default clip
 * is opened before each of them. Sounds are told apart by their size in bytes, which is compared
 * with the recordings in the content. The last test makes the sound addresses fail for good, so
 * tests that need them have to come before it.
 */
import type { Locator, Page } from 'playwright-core'
import { beforeAll, beforeEach, expect, it } from 'vitest'
import { publicId } from '../local-services/api/ids.ts'
import { loadContent } from '../local-services/content/loadContent.ts'
import { playingVideos, shownClip } from './feed.ts'
import {
  clickAtRest,
  glimpse,
  newPhone,
  picture,
  press,
  standStill,
  tab,
  visit,
} from './learner.ts'
import { services } from './services.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signIn } from './signIn.ts'

const { clips, words, recordings } = loadContent()
const eat = words.find(({ word }) => word === '食べる')!
const clip = clips.find(({ text }) => text.includes('食べた。'))!
const ate = recordings.find(({ text }) => text === '食べた')!

const browser = await setUpBrowser()
let page: Page
beforeAll(async () => {
  page = (await newPhone(browser, { size: 'small' })).page
  await signIn(page)
})
// The wrapper keeps the test context, which vitest passes to a hook, from being taken for the clip
// to open.
beforeEach(() => openClip())

const button = (within: Locator, name: string) => within.getByRole('button', { name, exact: true })

/**
 * Moves within the running application, without a reload, so what `listen` has set up in the page
 * survives. The subtitle has to be that of the page in view, since neighbours are inert.
 */
async function openClip({ id, translation } = clip) {
  await tab(page, 'Videos').waitFor()
  await visit(page, `/?clip=${publicId('clp_', id)}`)
  await page
    .locator('[data-testid="subtitle-card"]:not([inert] *)', { hasText: translation.en })
    .waitFor()
}

/** Notes the size of each sound that plays to its end from now on. */
async function listen() {
  // A handle to the live array, not a copy: each later look sees the sounds added since. It ends
  // with the page, so a reload needs a new call.
  const heard = await page.evaluateHandle(() => {
    const sizes: number[] = []
    const { play } = HTMLMediaElement.prototype
    // An ordinary function, because `this` has to be the element that plays.
    HTMLMediaElement.prototype.play = function () {
      // The clips' videos are part of the document, while the sounds are played by elements that
      // aren't attached to it.
      const isClip = this.isConnected
      if (!isClip && this.src) {
        // Fetched at the start, since the element may have another source by the time it ends.
        // Only a sound that reaches its end is noted.
        const sound = fetch(this.src).then((response) => response.blob())
        const onEnded = async () => sizes.push((await sound).size)
        this.addEventListener('ended', onEnded, { once: true })
      }
      return play.call(this)
    }
    return sizes
  })
  return () => heard.jsonValue()
}

/** Each reading stands centred over its kanji, and words with and without one share their line. */
async function expectRubyLine(subtitle: Locator) {
  const boxOf = async (text: string) =>
    (await subtitle.getByText(text, { exact: true }).boundingBox())!
  const [ruby, kanji, kana] = [await boxOf('きょう'), await boxOf('今日'), await boxOf('は')]
  // With 0 digits, the two centres may differ by less than half a pixel.
  expect(ruby.x + ruby.width / 2).toBeCloseTo(kanji.x + kanji.width / 2, 0)
  expect(ruby.y + ruby.height).toBeLessThanOrEqual(kanji.y)
  expect(kana.y).toBe(kanji.y)
}

it('shows the hint for the swipe below the longest subtitle', async () => {
  const lengthOf = ({ text, translation }: typeof clip) => text.length + translation.en.length
  // Length counts the sentence and its English translation together, and of two equally long clips
  // the first is kept.
  await openClip(clips.reduce((one, other) => (lengthOf(other) > lengthOf(one) ? other : one)))
  const hint = page.locator('[data-testid="feed-hint-vertical-swipe"]:not([inert] *)')
  const { y: hintTop } = (await hint.boundingBox())!
  const subtitle = (await shownClip(page).getByTestId('subtitle-card').boundingBox())!
  expect(subtitle.y + subtitle.height).toBeLessThanOrEqual(hintTop)
})

it('leads from an inflected word in a subtitle to its entry, its sound and its related words', async () => {
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const heard = await listen()
  const subtitle = page.locator('[data-testid="subtitle-card"]:not([inert] *)')
  await subtitle.evaluate(standStill)
  // Measured before the card opens, so that the card is compared with where the subtitle stood
  // when it was pressed. At least 10 pixels have to stay free between them.
  const { y: subtitleTop } = (await subtitle.boundingBox())!
  await expectRubyLine(subtitle)
  await picture(page, 'lookup-subtitle')
  // Only the stem is pressed, yet the card has to be about the whole form 食べた.
  await button(subtitle, '食べ').tap()

  const card = page.getByTestId('word-explanation-card')
  await card.getByText('Pitch accent ②').waitFor()
  await card.evaluate(standStill)
  const { y, height } = (await card.boundingBox())!
  expect(y + height).toBeLessThanOrEqual(subtitleTop - 10)
  await glimpse(page, 'Copied', () => clickAtRest(button(card, 'Copy: 食べた')))
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('食べた')
  await picture(page, 'lookup-card')
  await clickAtRest(button(card, 'Say 食べた'))
  await expect.poll(heard).toEqual([ate.bytes])

  await press(page, 'See the full entry · 食べる')
  const sheet = page.getByRole('dialog', { name: '食べる' })
  await sheet.getByText('to eat', { exact: true }).waitFor()
  await clickAtRest(button(sheet, 'Say 食べる'))
  // The list keeps growing, so it holds both sounds in the order they were played: first the
  // inflected form, then the dictionary form.
  await expect.poll(heard).toEqual([ate.bytes, eat.recording.bytes])
  await clickAtRest(button(sheet, 'Save word'))
  await button(sheet, 'Remove from saved words').waitFor()
  await picture(page, 'lookup-entry')

  await clickAtRest(button(sheet, 'See the entry for 飲む'))
  const related = page.getByRole('dialog', { name: '飲む' })
  await related.getByText('Pitch accent').waitFor()
  await button(related, 'Save word').hover()
  await picture(page, 'lookup-related')
  // Must close only the upper sheet, as the one for 食べる is used again right after.
  await page.keyboard.press('Escape')
  await related.waitFor({ state: 'detached' })

  await sheet.getByText('Pitch accent 2').hover()
  // Drags the sheet down from where the hover has left the mouse. The steps in between make it a
  // movement instead of a jump.
  await page.mouse.down()
  await page.mouse.move(180, 600, { steps: 5 })
  await page.mouse.up()
  await clickAtRest(button(card, 'Close'))
  // Once the card is closed, the clip has to run again by itself.
  await expect.poll(() => playingVideos(page)).toMatchObject([{ shown: true }])
})

it('speaks the sentence between two passes, and after a reload from the file that it has kept', async () => {
  let heard = await listen()
  await press(page, 'Clip loop')
  // The sentence is spoken while no video runs, so this waits for the gap between two passes.
  await page.waitForFunction(
    () =>
      document.querySelector('[data-testid="subtitle-speech-focus"]') &&
      [...document.querySelectorAll('video')].every((video) => video.paused),
  )
  // The picture is taken while the page watches for the text, which could be gone once the picture
  // is done.
  await glimpse(page, 'Replay the clip', () => picture(page, 'lookup-sentence'))
  await expect.poll(heard).toContain(clip.recording.bytes)

  // From here on the server gives no sound, so what is heard after the reload can only come from
  // the device.
  for (const path of ['/v1/tts/*', '/v1/pronunciations/*']) {
    services.control.plan({ path, status: 503, times: Infinity })
  }
  await page.reload()
  heard = await listen()
  await openClip()
  // A browser allows sound only after a press.
  await page.keyboard.press('Shift+A')
  await expect.poll(heard).toContain(clip.recording.bytes)
})
