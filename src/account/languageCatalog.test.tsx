// @vitest-environment jsdom
import { QueryClientProvider, type QueryClient } from '@tanstack/react-query'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import type { PropsWithChildren } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { INTERFACE_LANGUAGES, registerLanguageOptions } from '@/i18n/languages'
import { setInterfaceLanguage, t } from '@/i18n/translator'
import { getDeviceQueryClient } from '@/lib/query/client'
import { createQueryClient } from '@/lib/query/createQueryClient'
import { decodeLanguageCatalog, useLanguageCatalog } from './languageCatalog'

const korean = {
  languageTag: 'ko',
  displayName: '한국어',
  messages: { 取消: '취소' },
  managed: true,
  supportRole: 'available',
}
const planned = {
  languageTag: 'vi',
  displayName: 'Tiếng Việt',
  managed: true,
  supportRole: 'planned',
}

const server = vi.fn<(request: Request) => Promise<Response>>()
let client: QueryClient

/** A start of the application: what was only in memory is gone. */
function start() {
  cleanup()
  registerLanguageOptions([])
  getDeviceQueryClient().clear()
  client = createQueryClient()
  return renderHook(useLanguageCatalog, {
    wrapper: ({ children }: PropsWithChildren) => (
      <QueryClientProvider client={client}>{children}</QueryClientProvider>
    ),
  })
}

beforeEach(() => {
  vi.stubGlobal('fetch', (input: RequestInfo, init?: RequestInit) =>
    server(new Request(input, init)),
  )
})
afterEach(() => {
  setInterfaceLanguage('zh-CN')
  vi.unstubAllGlobals()
})

it('adds a language with its texts, and still has both after a restart without a network', async () => {
  server.mockResolvedValue(
    Response.json({ languages: [planned, korean] }, { headers: { etag: '"7"' } }),
  )
  const online = start()
  const all = [...INTERFACE_LANGUAGES, { languageTag: 'ko', displayName: '한국어' }]
  await waitFor(() => expect(online.result.current).toEqual(all))
  expect(new URL(server.mock.calls[0]![0].url).searchParams.get('supportLanguage')).toBe('zh-CN')
  expect(server.mock.calls[0]![0].headers.has('authorization')).toBe(false)
  await waitFor(() => expect(client.isFetching()).toBe(0))

  server.mockRejectedValue(new TypeError('Failed to fetch'))
  const offline = start()
  await waitFor(() => expect(offline.result.current).toEqual(all))
  act(() => setInterfaceLanguage('ko'))
  expect(t('取消')).toBe('취소')
})

it('works the account’s languages out again only when the list has changed', async () => {
  server.mockImplementation(async () => Response.json({ languages: [korean] }))
  const shown = start()
  const invalidated = () =>
    client
      .getQueryCache()
      .getAll()
      .filter((query) => query.state.isInvalidated)
      .map((query) => query.queryKey[0])
  for (const key of [['account-bootstrap', 1], ['replica', 'account-learning'], ['feed']])
    client.setQueryData(key, 1)
  await waitFor(() => expect(invalidated()).toEqual(['account-bootstrap', 'replica']))
  client.setQueryData(['account-bootstrap', 1], 2)
  await act(() => client.refetchQueries({ queryKey: ['language-catalog'] }))
  shown.rerender()
  expect(invalidated()).toEqual(['replica'])
})

it.each([
  { entry: { ...korean, languageTag: 'zh_TW' }, why: 'a tag that is none' },
  { entry: { ...korean, displayName: undefined }, why: 'no name' },
  { entry: { ...korean, messages: { 取消: 1 } }, why: 'a text that is none' },
])('refuses a whole catalog for one entry with $why', ({ entry }) => {
  expect(() => decodeLanguageCatalog([korean, entry])).toThrow('Invalid language catalog')
})
