/*
 * Pins down how server answers to a state transaction are sorted: accepted with a receipt,
 * unproven, refused, or settled as a conflict. Further cases cover the limits on upload
 * identities, the merging of command receipts and the decoding of stored faults. The fixtures are
 * valid by themselves, and the cases spoil or combine them to reach a particular check.
 */
import { describe, expect, it } from 'vitest'
import type { CommandReceipt } from '@/lib/commands/stateCommand'
import { decodeCommandFault, mergeCommandReceipt } from './commandReceipts'
import { SettledUploadConflict, StateUploadReceiptError, UploadRefused } from './uploadErrors'
import { stateUploadIdentity } from './uploadIdentity'
import { requireUploadAcceptance } from './uploadReceipts'

const identity = stateUploadIdentity('client', '5-7')
/**
 * 'a1' repeated 32 times gives the 64 lower-case hexadecimal digits that a digest must have.
 */
const receipt = { protocolVersion: 1, key: identity.key, requestDigest: 'a1'.repeat(32) }
const conflict = {
  code: 'PREFERENCE_REVISION_CONFLICT',
  table: 'account_preferences',
  id: 'row',
  detail: 'Newer.',
}
/**
 * Carries no receipt by itself. Adding one moves the answer from the plain refusal path to the
 * settled conflict path.
 */
const refusal = (...rejections: object[]) => ({ ok: false, rejections })

describe('an answer to a state transaction', () => {
  it('is accepted with its receipt', () => {
    // The extra `more` must not survive, because the receipt is rebuilt from its three known
    // fields.
    const answer = { ok: true, rejections: [], receipt: { ...receipt, more: 1 } }
    expect(requireUploadAcceptance(answer, identity)).toEqual(receipt)
  })

  // Each answer breaks one condition, and all must end in the error that keeps local changes
  // queued. 'A1' fails on letter case alone, and the two conflicts are each valid but may not be
  // settled together.
  it.each([
    { why: 'has no receipt', answer: { ok: true, rejections: [] } },
    { why: 'contradicts itself', answer: { ok: true, rejections: [conflict], receipt } },
    {
      why: 'is for another key',
      answer: { ok: true, rejections: [], receipt: { ...receipt, key: 'state.1.client.5-8' } },
    },
    {
      why: 'has another digest form',
      answer: { ok: true, rejections: [], receipt: { ...receipt, requestDigest: 'A1'.repeat(32) } },
    },
    { why: 'refuses without a reason', answer: refusal() },
    {
      why: 'settles a conflict of another table',
      answer: { ...refusal({ ...conflict, table: 'learning_spaces' }), receipt },
    },
    { why: 'settles two conflicts at once', answer: { ...refusal(conflict, conflict), receipt } },
    { why: 'is no record', answer: null },
  ])('proves nothing when it $why', ({ answer }) => {
    expect(() => requireUploadAcceptance(answer, identity)).toThrow(StateUploadReceiptError)
  })

  // One code per branch: an exact name, the `_CONFLICT` suffix, and the fallback to validation.
  it.each([
    { code: 'WRONG_SUBJECT', category: 'authorization' },
    { code: 'SAVE_CONFLICT', category: 'conflict' },
    { code: 'INVALID_FACT', category: 'validation' },
  ])('drops the change for $code, as $category', ({ code, category }) => {
    const judge = () => requireUploadAcceptance(refusal({ code }), identity)
    expect(judge).toThrow(UploadRefused)
    expect(judge).toThrow(
      expect.objectContaining({
        fault: expect.objectContaining({ code, category, recovery: 'none' }),
      }),
    )
  })

  // The receipt makes the difference: the same conflict without one would be thrown as
  // `UploadRefused`.
  it('settles a change that came too late', () => {
    const judge = () => requireUploadAcceptance({ ...refusal(conflict), receipt }, identity)
    expect(judge).toThrow(SettledUploadConflict)
    expect(judge).toThrow(expect.objectContaining({ receipt }))
  })
})

it('refuses names that no server would take', () => {
  // 'state.1.abc.1-2' has 15 characters, one below the minimum of 16, although both parts match
  // their patterns.
  expect(() => stateUploadIdentity('abc', '1-2')).toThrow('Invalid durable upload key length.')
  // Here the length would do, at 19 characters. The dot is what fails, as client ids may not
  // contain the separator of the key.
  expect(() => stateUploadIdentity('a.b', '100-200')).toThrow('missing or invalid')
})

it('never replaces an outcome, nor the first acceptance', () => {
  const command = { id: '1', key: 'a', orderingKey: 'a', version: 1, payload: '{}', createdAt: '' }
  const accepted = (acceptedAt: string): CommandReceipt => ({
    command,
    acceptance: { operationId: '1', acceptedAt },
  })
  const committed = {
    ...accepted('2'),
    committed: { operationId: '1', result: 1, committedAt: '2' },
  }
  // The outcome is taken from the newer receipt, while the acceptance time stays '1'.
  expect(mergeCommandReceipt(accepted('1'), committed)).toEqual({ ...committed, ...accepted('1') })
  // `toBe` demands the very same object, so a late acceptance leaves a committed receipt
  // untouched.
  expect(mergeCommandReceipt(committed, accepted('3'))).toBe(committed)
  // Same command id but another payload: this is a different command and must not be merged.
  const other = { ...accepted('3'), command: { ...command, payload: '[]' } }
  expect(() => mergeCommandReceipt(committed, other)).toThrow('identity or outcome is invalid')
})

it.each(['no json', 'null', '{"code":"a","category":"odd","recovery":"none","message":""}'])(
  'reads no fault from %s',
  (text) => expect(() => decodeCommandFault(text)).toThrow('identity or outcome is invalid'),
)
