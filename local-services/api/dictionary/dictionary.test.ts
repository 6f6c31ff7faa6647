/*
 * Tests the two searches, the content entries and the wordbooks through HTTP requests to local
 * services that read a small EDICT fixture. `search` builds the body that a device would send,
 * taking variants and deconjugations from `dictionaryQuery`, and `entriesOf` keeps the entries in
 * the order of their rank. The assistant's tests make a learner first, because that route wants a
 * signed-in account.
 */
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import { validateEntries } from '@/dictionary/store/dictionaryEntry'
import { dictionaryQuery } from '@/dictionary/text/dictionarySearch'
import { setUpLocalServices } from '../../testServices.ts'
import { firstBook, newLearner } from '../learner.fixture.ts'

const server = setUpLocalServices({ edictFile: join(import.meta.dirname, 'edict.fixture.euc') })

function search(text: string, more = {}) {
  const { variants, deconjugations } = dictionaryQuery(text)
  // The route refuses a revision other than its own, so the 4 has to follow
  // `DICTIONARY_SEARCH_LIMITS`. `more` is spread last below, which lets a test replace the
  // language or count and add a cursor.
  const json = { text, supportLanguage: 'en', count: 15, revision: 4, variants, deconjugations }
  return server.ask('/v1/dictionary/search', { json: { ...json, ...more } })
}
const entriesOf = async (text: string, more = {}) =>
  (await search(text, more)).json.hits.map((hit: { entry: object }) => hit.entry)

describe('the search', () => {
  // Each case checks the first place, so it tests ranking as well as finding. For "glitter", a
  // meaning that consists of just that word has the kind `meaning`, which ranks before the
  // `partial-meaning` of "glitter of light" under 煌めき. For 点滅しました, the index takes する off 点滅する and
  // looks for a 点滅 tagged `vs`.
  it.each([
    { text: '猫', word: '猫', why: 'its writing' },
    { text: 'ネコ', word: '猫', why: 'the other kana' },
    { text: 'neko', word: '猫', why: 'romaji' },
    { text: '食べなかった', word: '食べる', why: 'an inflection' },
    { text: 'konnichiwa', word: 'こんにちは', why: 'its sound, which its kana don’t tell' },
    { text: 'よくない', word: 'いい', why: 'a form that only よい has' },
    { text: 'Eat', word: '食べる', why: 'its meaning' },
    { text: '吃', word: '食べる', why: 'its Chinese meaning', supportLanguage: 'zh-CN' },
    { text: '食?る', word: '食べる', why: 'a wildcard for one character' },
    { text: 'ず*き*に', word: 'ズッキーニ', why: 'wildcards for any text' },
    { text: 'ずっき', word: 'ズッキーニ', why: 'its beginning' },
    { text: 'きらめいて', word: '煌めく', why: 'the class that EDICT gives it' },
    { text: '点滅しました', word: '点滅', why: 'the verb that is made of it' },
    { text: 'glitter', word: '煌めく', why: 'a whole meaning before a part of one' },
    { text: '鸚鵡', word: 'おうむ', why: 'the kanji of a word that is written in kana' },
  ])('finds $word first by $why', async ({ text, word, supportLanguage = 'en' }) => {
    const entries = await entriesOf(text, { supportLanguage })
    validateEntries(entries)
    // With no entries at all this compares `undefined` and fails as a plain mismatch.
    expect(entries[0]?.word).toBe(word)
  })

  // Empty variants are filtered out before the loose search. "(" leaves no letters for a meaning,
  // so just the written forms are scanned. The last text repeats a wildcard fifty times and must
  // still come back with an answer.
  it.each(['', '(', 'きらめた', '*あ'.repeat(50)])('finds nothing for "%s"', async (text) => {
    expect((await search(text)).json).toMatchObject({ text, hits: [], total: 0 })
  })

  it('pages both ways, with cursors that belong to it', async () => {
    const first = (await search('*', { count: 2 })).json
    const second = (await search('*', { count: 2, cursor: first.nextCursor })).json
    expect([...first.hits, ...second.hits]).toEqual((await search('*', { count: 4 })).json.hits)
    // The whole answer is compared, so the page reached by going back must also carry the same
    // cursors as the first one.
    expect((await search('*', { count: 2, cursor: second.previousCursor })).json).toEqual(first)
    // The cursor's mark was made from "en *", which differs from that of "en 猫".
    expect((await search('猫', { cursor: first.nextCursor })).status).toBe(422)
  })
})

it('adds from EDICT what the content lacks, each word once and with its source', async () => {
  // A search also returns longer words and inflections, so just those written exactly like the
  // text are kept.
  const exact = async (word: string) =>
    (await entriesOf(word)).filter((entry: { word: string }) => entry.word === word)
  expect(await exact('猫')).toHaveLength(1)
  expect(await exact('煌めき')).toMatchObject([
    { senses: [{ gloss: ['glitter of light'] }, { gloss: ['flash'] }] },
  ])
  // EDICT lines that would show the same kana word with the same meanings share one row, so no
  // second おうむ may appear.
  const [parrot, again] = await exact('おうむ')
  expect(again).toBeUndefined()
  expect(parrot).toMatchObject({
    gloss: 'parrot',
    senses: [{ parts_of_speech: ['n'] }, { parts_of_speech: ['n'] }],
    definitionSource: expect.stringContaining('EDICT'),
  })
  // An id from a search must lead back to an equal entry. The id of a book belongs to no word and
  // is left out without an error.
  const json = { identityIds: [parrot.id, firstBook().id], supportLanguage: 'en' }
  expect((await server.ask('/v1/content/entries', { json })).json.entries).toEqual([parrot])
})

it('publishes each book of the catalog under an entity tag', async () => {
  const { tables } = (await server.ask('/v1/content/catalog')).json
  const path = `/v1/content/wordbooks/${tables.cache_wordbooks[0].id}`
  const book = await server.call(path)
  expect(await book.json()).toEqual({
    wordbookId: firstBook().id,
    identityIds: firstBook().wordIds,
  })
  // Sending the tag back unchanged must give 304 in place of the book.
  const headers = { 'if-none-match': book.headers.get('etag')! }
  expect((await server.call(path, { headers })).status).toBe(304)
  // The id exists, but it is a word's, so no book may be found under it.
  const retired = await server.ask(`/v1/content/wordbooks/${firstBook().wordIds[0]}`)
  expect(retired.json.code).toBe('RESOURCE_NOT_FOUND')
})

describe("the assistant's search", () => {
  // The first text is found through an inflection, which is what brings the banner. The other two
  // have no hits, so their intent comes from the patterns.
  it.each([
    {
      text: 'tabemashita',
      answer: { intent: 'word', queryBanner: { from: 'tabemashita', to: '食べる' } },
    },
    {
      text: '猫が魚を食べました。',
      answer: { hits: [], intent: 'sentence', deepSearchRecommended: true },
    },
    { text: 'how do I say goodbye', answer: { hits: [], intent: 'question' } },
  ])('suggests for "$text"', async ({ text, answer }) => {
    const learner = await newLearner(server)
    const { json } = await learner.ask('/v2/dictionary/search', {
      text,
      mode: 'suggest',
      supportLanguage: 'en',
    })
    expect(json).toMatchObject(answer)
  })

  it('streams the words of a sentence, and an answer only with consent and from a test', async () => {
    const { token } = await newLearner(server)
    const deep = async () => {
      const json = { text: '猫が食べました', mode: 'deep', supportLanguage: 'en' }
      const stream = await (await server.call('/v2/dictionary/search', { token, json })).text()
      // Frames become an object keyed by event name, so their order isn't tested.
      const frames = [...stream.matchAll(/event: (.+)\ndata: (.+)\n\n/g)]
      return Object.fromEntries(frames.map(([, event, data]) => [event, JSON.parse(data!)]))
    }
    const { settings } = server.services.control
    // The answer is set before consent is given, which proves that the gate below comes from the
    // missing consent and not from a missing answer.
    settings.deepSearchAnswer = { answerMarkdown: 'A cat ate.' }
    expect(await deep()).toEqual({
      stage: { label: expect.any(String) },
      semantic: {
        related: ['猫', 'が', '食べる'].map((headword) => expect.objectContaining({ headword })),
      },
      ai_gated: { reason: 'consent_required' },
      done: {},
    })
    await server.call('/v1/me/ai-consent', {
      method: 'PUT',
      token,
      json: { version: '1', accepted: true },
    })
    expect((await deep()).ai_done).toEqual(settings.deepSearchAnswer)
    settings.deepSearchAnswer = null
    expect((await deep()).ai_gated).toEqual({ reason: 'model_unavailable' })
  })
})
