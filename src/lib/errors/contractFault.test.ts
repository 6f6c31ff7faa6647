import { expect, it } from 'vitest'
import { ContractError, errorFromFault, stateFault, type ContractFault } from './contractFault'

const defaults = { code: 'read-failed', category: 'storage', recovery: 'retry' } as const
const conflict: ContractFault = {
  code: 'taken',
  category: 'conflict',
  recovery: 'change-input',
  message: 'Taken.',
}

it.each([
  { thrown: 'disk full', message: 'disk full', why: 'a thrown text' },
  { thrown: new Error(''), message: '', why: 'an error without a message' },
  { thrown: undefined, message: 'undefined', why: 'nothing at all' },
])('names a failure after $why', ({ thrown, message }) => {
  expect(stateFault(thrown, defaults)).toEqual({ ...defaults, message })
})

it('keeps the fault that an error carries already', () => {
  const error = new ContractError(conflict)
  expect(stateFault(error, defaults)).toBe(error.fault)
})

it("doesn't let a later change of the record reach the error", () => {
  const record = { ...conflict }
  const error = new ContractError(record)
  record.code = 'changed'
  expect(error.fault.code).toBe('taken')
  expect(Object.isFrozen(error.fault)).toBe(true)
})

it('gives one error for one fault record', () => {
  expect(errorFromFault(conflict)).toBe(errorFromFault(conflict))
  expect(errorFromFault(conflict)).not.toBe(errorFromFault({ ...conflict }))
})
