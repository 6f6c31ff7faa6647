import { expect, it } from 'vitest'
import { withTargetMarks } from './withTargetMarks'

const WORD = { identityId: 'idn_word', authorityKey: 'key', writtenForm: '取り扱い' }
type Given = { isTarget?: boolean; identityId?: string; authorityKey?: string }

it.each<{ by: string; given: Record<number, Given>; writtenForm?: string; marked: number[] }>([
  {
    by: "the material's own marks",
    given: { 0: { isTarget: true }, 4: { identityId: 'idn_word' } },
    marked: [0],
  },
  {
    by: 'its id',
    given: { 0: { authorityKey: 'key' }, 4: { identityId: 'idn_word' } },
    marked: [4],
  },
  { by: 'its dictionary key', given: { 0: { authorityKey: 'key' } }, marked: [0] },
  { by: 'the first run of tokens that spells it', given: {}, marked: [1, 2, 3] },
  { by: 'nothing when it ends inside a token', given: {}, writtenForm: '取り扱', marked: [] },
])('marks the word by $by', ({ given, writtenForm = WORD.writtenForm, marked }) => {
  const tokens = ['取', '取', 'り', '扱い', '取り扱い'].map((surface, at) => ({
    ...{ tokenId: `${at}`, surface, startUtf16: 0, endUtf16: 1, isTarget: false },
    ...given[at],
  }))
  const result = withTargetMarks(tokens, { ...WORD, writtenForm })
  expect(result.flatMap(({ isTarget }, at) => (isTarget ? at : []))).toEqual(marked)
})
