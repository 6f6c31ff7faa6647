// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { shortTranscript } from '@/playback/subtitles/sampleTranscripts.fixture'
import { sampleItem } from '../sampleItem.fixture'
import { useQuestionView } from './useQuestionView'

const [other, asked] = shortTranscript.tokens
const tokens = [{ ...other!, isTarget: true }, asked!, { ...asked!, tokenId: 'once more' }]
const item = sampleItem({ transcript: { ...shortTranscript, tokens } })

it.each([
  { page: 'question', extraClip: undefined, marks: [false, true, false] },
  { page: 'example', extraClip: item.card.clip, marks: [false, true, true] },
])('marks a word that stands twice in the sentence of its $page', ({ extraClip, marks }) => {
  const { result } = renderHook(() => useQuestionView({ item, extraClip, revealed: false }))
  expect(result.current.transcript.tokens.map(({ isTarget }) => isTarget)).toEqual(marks)
})
