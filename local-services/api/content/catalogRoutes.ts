import { type ContentBook, LANGUAGES } from '../../content/Content.ts'
import { loadContent } from '../../content/loadContent.ts'
import { conditionalJson } from '../../http/call.ts'
import { notFound } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import { readId } from '../ids.ts'

/** The official wordbooks, which anyone may read. */
export const catalogRoutes = [
  route('GET', '/v1/content/catalog', (call) =>
    conditionalJson(call, {
      // Only a book that is in a package can be chosen.
      packages: loadContent().books.map(({ id }) => ({ wordbookIds: [id] })),
      resources: [],
      tables: { cache_wordbooks: loadContent().books.map(wordbookRow) },
    }),
  ),

  route('GET', '/v1/content/wordbooks/:wordbook', (call) => {
    const id = readId('wbk_', call.params.wordbook)
    const book = loadContent().books.find((each) => each.id === id)
    if (!book) throw notFound('No such wordbook.')
    return conditionalJson(call, { wordbookId: book.id, identityIds: book.wordIds })
  }),
]

function wordbookRow({ id, key, title, description }: ContentBook) {
  const copy = LANGUAGES.map((tag) => [tag, { title: title[tag], description: description[tag] }])
  return {
    id,
    language_tag: 'ja',
    wordbook_key: key,
    title: title['zh-CN'],
    description: description['zh-CN'],
    translations: Object.fromEntries(copy),
    artwork_url: null,
    created_at: null,
  }
}
