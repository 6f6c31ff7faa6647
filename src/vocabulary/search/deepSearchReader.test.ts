import { expect, it } from 'vitest'
import { deepSearchReader } from './deepSearchReader'
import type { DeepSearchEvent } from './searchResults'

const stream = new TextEncoder().encode(
  [
    ': still here\n\n',
    'event: stage\r\ndata: {"label":"意味を調べる"}\r\n\r\n',
    'event: stage\ndata: {"label":\n\n',
    'event: weather\ndata: {}\n\n',
    'event: ai_done\ndata: {"terms":[null,{"headword":7},\ndata: {"headword":"猫","coreTerms":"x"}]}\n\n',
    'event: done\ndata: {}\n\n',
  ].join(''),
)

it.each([stream.length, 1, 2, 7])('reads the same events from chunks of %i bytes', (size) => {
  const events: DeepSearchEvent[] = []
  const read = deepSearchReader((event) => events.push(event))
  for (let at = 0; at < stream.length; at += size) read(stream.subarray(at, at + size))
  const terms = [{ headword: '猫', coreTerms: [] }]
  expect(events).toEqual([
    { event: 'stage', data: { label: '意味を調べる' } },
    { event: 'ai_done', data: { terms, expressions: [], answerMarkdown: '', linkedTokens: [] } },
    { event: 'done', data: {} },
  ])
})
