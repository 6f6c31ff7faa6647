import Database from 'better-sqlite3'
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { newPhone, tab, url } from './learner.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { signIn } from './signIn.ts'

const browser = await setUpBrowser()

type Block = { path: string; offset: number; data: Uint8Array }

/** The pages of the dictionary file, from where the browser's engine keeps them. */
const storedPages = (page: Page, { damage = false } = {}) =>
  page.evaluate(async (damage) => {
    const done = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => (request.onsuccess = () => resolve(request.result)))
    // Opening it before the engine has would make an empty one, which the engine can't use.
    const name = 'pelto-learning.db'
    if (!(await indexedDB.databases()).some((each) => each.name === name)) return []
    const storage = await done(indexedDB.open(name))
    const store = storage
      .transaction('blocks', damage ? 'readwrite' : 'readonly')
      .objectStore('blocks')
    const all: Block[] = await done(store.getAll())
    const blocks = all.filter(({ path }) => path.startsWith('/dictionary-cache/'))
    for (const block of damage ? blocks : [])
      await done(store.put({ ...block, data: block.data.fill(7) }))
    storage.close()
    return blocks.map(({ offset, data }) => ({ at: -offset, bytes: [...data] }))
  }, damage)

/** How many entries of that file have a word in its full-text index. */
async function indexedEntries(page: Page): Promise<number> {
  const pages = await storedPages(page)
  const file = Buffer.alloc(Math.max(0, ...pages.map(({ at, bytes }) => at + bytes.length)))
  // The newest version of a page comes first.
  for (const { at, bytes } of pages.reverse()) file.set(bytes, at)
  const dictionary = new Database(file)
  try {
    return dictionary.prepare("SELECT rowid FROM dictionary_search_fts('a*')").all().length
  } finally {
    dictionary.close()
  }
}

it('keeps the words of the feed in an attached file, and makes that anew when it is damaged', async () => {
  const { page } = await newPhone(browser)
  await signIn(page)
  await tab(page, 'Videos').click()
  await expect.poll(() => indexedEntries(page)).toBeGreaterThan(0)

  await page.goto(`${url()}/mailbox`)
  await storedPages(page, { damage: true })
  await expect(indexedEntries(page)).rejects.toThrow('file is not a database')

  await page.goto(url())
  await tab(page, 'Videos').click()
  await expect.poll(() => indexedEntries(page)).toBeGreaterThan(0)
})
