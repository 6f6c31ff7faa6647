/*
 * Looks up entries by id and searches the dictionary page by page. Each route reads and checks its
 * body before it waits for the dictionary to load, so a bad request fails at once. No search is
 * kept between pages: each request runs it again and cuts out its part, and the cursor holds just
 * an offset and a mark of the search it came from.
 */
import { DICTIONARY_SEARCH_LIMITS } from '../../../src/dictionary/text/searchLimits.ts'
import { isRecord, type JsonRecord, readRecord, sha256 } from '../../http/call.ts'
import { invalid } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import { readIds, readInteger, readLanguage, readList } from '../requests.ts'
import type { Dictionary, Hit } from './dictionary.ts'
import { meaningKey, type Query } from './searchIndex.ts'

const { revision, maxQueryUtf16, maxPageSize, maxDeconjugationStates } = DICTIONARY_SEARCH_LIMITS
const ENTRIES_IN_ONE_REQUEST = 200
const MOST_VARIANTS = 4

/** The dictionary is public: guests tap on words too. */
export const dictionaryRoutes = (dictionary: Dictionary) => [
  route('POST', '/v1/content/entries', async (call) => {
    const body = await readRecord(call)
    const ids = readIds('idn_', readList('identityIds', body.identityIds, ENTRIES_IN_ONE_REQUEST))
    const supportLanguage = readLanguage(body.supportLanguage)
    await dictionary.whenComplete()
    return { json: { supportLanguage, entries: dictionary.entries(ids, supportLanguage) } }
  }),

  route('POST', '/v1/dictionary/search', async (call) => {
    const body = await readRecord(call)
    const { text } = body
    if (typeof text !== 'string') throw invalid('"text" is missing.')
    if (body.revision !== revision) throw invalid(`The search is in revision ${revision}.`)
    const supportLanguage = readLanguage(body.supportLanguage)
    const count = readInteger('count', body.count, [1, maxPageSize])
    const query = readQuery(body)
    // Count is not part of the mark, so a client may change its page size midway. Another language
    // or text makes the cursor invalid.
    const cursors = cursorsOf(`${supportLanguage} ${text}`)
    const start = body.cursor == null ? 0 : cursors.read(body.cursor)

    await dictionary.whenComplete()
    const found = dictionary.search(query, supportLanguage)
    const end = start + count
    // With 5 hits and a count of 2, pages start at 0, 2 and 4. From 4 the end is 6, past the
    // total, so there is no next cursor. Going back from 1 gives 0, not -1.
    return {
      json: {
        text,
        supportLanguage,
        revision,
        hits: found.slice(start, end).map((hit) => searchHit(hit, text)),
        total: found.length,
        nextCursor: end < found.length ? cursors.at(end) : null,
        previousCursor: start > 0 ? cursors.at(Math.max(0, start - count)) : null,
      },
    }
  }),
]

/** The device says how its text can be read, so that both sides find the same words. */
function readQuery(body: JsonRecord): Query {
  const variants = readList('variants', body.variants, MOST_VARIANTS)
  const forms = readList(
    'deconjugations',
    body.deconjugations,
    MOST_VARIANTS * maxDeconjugationStates,
  )
  if (!variants.every(isText) || !forms.every(isDeconjugation)) {
    throw invalid('A variant is a text, a deconjugation a key, a tag and its steps.')
  }
  // Variants that are too long are dropped without an error, so the search may run with fewer of
  // them or none.
  return {
    variants: variants.filter(({ length }) => length <= maxQueryUtf16),
    deconjugations: forms,
  }
}

const isText = (value: unknown) => typeof value === 'string'

const isDeconjugation = (form: unknown): form is Query['deconjugations'][number] =>
  isRecord(form) && isText(form.key) && isText(form.tag) && Array.isArray(form.steps)

/** A cursor is a place in the hits of one search, and no good for another. */
function cursorsOf(search: string) {
  const mark = sha256(search).slice(0, 16)
  return {
    at: (offset: number) => `${mark}.${offset}`,
    read(cursor: unknown): number {
      // A cursor that doesn't fit the pattern leaves `given` undefined, which can't equal the
      // mark, so malformed and foreign cursors end in the same error. Offsets have at most six
      // digits.
      const [, given, offset] = /^(\w+)\.(\d{1,6})$/.exec(String(cursor)) ?? []
      if (given !== mark) throw invalid('This cursor belongs to another search.')
      return Number(offset)
    },
  }
}

/** A word that was found by one of its meanings is listed with that one. */
function searchHit({ entry: entryOf, kind, steps }: Hit, text: string) {
  const entry = entryOf()
  const wanted = meaningKey(text).trim()
  // The ending covers both `meaning` and `partial-meaning`. For other kinds the list is empty and
  // `gloss` stays undefined, which JSON leaves out.
  const glosses = kind.endsWith('meaning') ? entry.senses.flatMap((sense) => sense.gloss) : []
  // Both sides go through `meaningKey`, so "Eat" becomes "eat" and is found in "to eat", whose key
  // is "eat" between blanks. The original gloss is returned, not its key.
  const gloss = glosses.find((each) => meaningKey(each).includes(wanted))
  return { entry, match: { kind, steps, text: gloss } }
}
