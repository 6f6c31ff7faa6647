/*
 * Checks what materializing leaves in the query cache: the failure with its text, then the phase
 * during the work, then completion without the old error.
 */
import { expect, it } from 'vitest'
import { getDeviceQueryClient } from '@/lib/query/client'
import { materializeContent } from './contentProgress'

const progress = () =>
  getDeviceQueryClient().getQueryData(['content-progress', 'book', 'projection', 'en'])

it('reports the work on a package, and forgets a failure once it has succeeded', async () => {
  const fail = () => Promise.reject(new Error('disk full'))
  await expect(materializeContent('book', ['en'], fail)).rejects.toThrow('disk full')
  expect(progress()).toMatchObject({ phase: 'failed', error: 'disk full' })

  // The work returns the progress itself, so `meanwhile` is what stood in the cache while it ran.
  const meanwhile = await materializeContent('book', ['en'], async () => progress())
  expect(meanwhile).toMatchObject({ phase: 'installing', error: null })
  expect(progress()).toMatchObject({ phase: 'complete', error: null })
})
