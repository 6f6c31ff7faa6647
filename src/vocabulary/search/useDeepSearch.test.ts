// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { t } from '@/i18n/translator'
import { setUpSignedInLearner } from '../../../local-services/signedInLearner.ts'
import { hitToLookupId } from './dictionarySuggest'
import { emptyDeepSearchState, useDeepSearch } from './useDeepSearch'

const learner = setUpSignedInLearner()
const SEARCH = '/v2/dictionary/search'
afterEach(cleanup)

it('ends a withheld search with its gate and its related words, and a failed one with a message', async () => {
  const { result } = renderHook(useDeepSearch)
  await act(() => result.current.run(' 猫 '))
  expect(result.current.state).toMatchObject({
    query: '猫',
    status: 'complete',
    stageLabel: null,
    aiGated: { reason: 'consent_required' },
  })
  expect(result.current.state.relatedHits[0]?.headword).toBe('猫')

  learner.control.plan({ path: SEARCH, status: 500 })
  await act(() => result.current.run('猫'))
  expect(result.current.state).toEqual({
    ...emptyDeepSearchState('猫'),
    status: 'failed',
    aiError: t('AI 深度解析暂时不可用，请重试。'),
  })
})

it('leaves no trace of a search that the learner has typed over', async () => {
  const { result } = renderHook(useDeepSearch)
  const request = learner.holdRequest(SEARCH)
  let running!: Promise<void>
  act(() => void (running = result.current.run('猫')))
  await request.arrived
  expect(result.current.state.status).toBe('running')
  act(() => result.current.reset('猫 '))
  request.release()
  await act(() => running)
  expect(result.current.state).toEqual(emptyDeepSearchState('猫'))
})

it.each([
  [{ id: ' idn_AB ', authorityKey: 'x' }, 'idn_AB'],
  [
    { id: '0000000A-0000-4000-8000-00000000000B', authorityKey: 'x' },
    'idn_0000000a00004000800000000000000b',
  ],
  [{ id: '', authorityKey: 'jmdict-1358280' }, 'idn_jmdict-1358280'],
])('looks %o up as %s', (hit, id) => {
  expect(hitToLookupId(hit)).toBe(id)
})
