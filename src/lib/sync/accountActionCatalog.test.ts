/*
 * Checks that listeners run in a later microtask, and that neither a failing nor a stopped one
 * disturbs the rest.
 */
import { expect, it, vi } from 'vitest'
import { observeManagedAccountActions, registerManagedAccountAction } from './accountActionCatalog'

it('tells of a registration later, past a listener that throws, and not one that has stopped', async () => {
  const [listening, stopped] = [vi.fn(), vi.fn()]
  observeManagedAccountActions(() => {
    throw new Error('broken listener')
  })
  observeManagedAccountActions(listening)
  const stop = observeManagedAccountActions(stopped)

  registerManagedAccountAction({ key: 'test.save', version: 1, bind: () => null })
  // Stops after the notice was queued but before it runs, so unsubscribing alone would come too
  // late.
  stop()
  expect(listening).not.toHaveBeenCalled()
  await Promise.resolve()
  expect(listening).toHaveBeenCalledOnce()
  expect(stopped).not.toHaveBeenCalled()
})
