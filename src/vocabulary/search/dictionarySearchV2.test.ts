import { afterEach, beforeEach, expect, it } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import { dictionarySuggestV2Query } from './dictionarySuggest'
import { streamDeepDictionarySearchV2, suggestDictionarySearchV2 } from './dictionarySearchV2'

const application = setUpApplication()
const request = { text: '食べた', supportLanguage: 'en' }
let signOut = () => {}
beforeEach(
  async () => void (signOut = application.signIn(await application.control.createAccount())),
)
afterEach(() => signOut())

it('suggests the word behind an inflected form', async () => {
  const { hits } = await suggestDictionarySearchV2(request)
  expect(hits[0]).toMatchObject({ headword: '食べる', reading: 'たべる' })
})

it('finds a word by the characters that Taiwan writes', async () => {
  const { queryFn } = dictionarySuggestV2Query('讀む', 'en')
  const { hits, queryBanner } = await queryFn({ signal: new AbortController().signal })
  expect(hits[0]).toMatchObject({ headword: '読む' })
  expect(queryBanner).toEqual({ from: '讀む', to: '読む' })
})

it('reports the stages of a deep search in order, and has no answer of a model', async () => {
  const events: string[] = []
  await streamDeepDictionarySearchV2(request, ({ event }) => events.push(event))
  expect(events.filter((event) => event !== 'stage' && event !== 'lexicon')).toEqual([
    'semantic',
    'ai_gated',
    'done',
  ])
})

it.each([
  { fault: { status: 503 }, error: { name: 'AppApiError', status: 503 } },
  { fault: { status: 204 }, error: { message: 'Missing deep search response stream' } },
  { fault: { drop: 'request' as const }, error: { name: 'NetworkRequestError' } },
])('fails a deep search that gets $fault', async ({ fault, error }) => {
  application.control.plan({ path: '/v2/dictionary/search', ...fault })
  await expect(streamDeepDictionarySearchV2(request, () => {})).rejects.toMatchObject(error)
})
