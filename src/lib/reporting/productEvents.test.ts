import { expect, it, vi } from 'vitest'
import { addProductObserver, captureProduct } from './productEvents'

it('tells every observer, even when one of them fails', () => {
  const seen = vi.fn()
  addProductObserver(() => {
    throw new Error('broken')
  })
  const stop = addProductObserver(seen)
  captureProduct('seen')
  stop()
  captureProduct('unseen')
  expect(seen.mock.calls).toMatchObject([[{ name: 'seen', properties: {} }]])
})
