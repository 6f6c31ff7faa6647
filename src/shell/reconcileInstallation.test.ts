import { beforeEach, expect, it } from 'vitest'
import { appEnvironment } from '@/config/appEnvironment'
import { keyValue } from '@/platform/key-value'
// Tests run the variant that shows what it holds.
import { secureItems } from '@/platform/secure-store/index.node'
import { reconcileInstallation } from './reconcileInstallation'

const { storageNamespace, clerkPublishableKey } = appEnvironment
const MARKER = `${storageNamespace}:installation`
const client = `__clerk_cache_client_${clerkPublishableKey.slice(-5)}`
const session = `__clerk_cache_session_jwt_${clerkPublishableKey}`

const savedSignIn = {
  __clerk_client_jwt: 'token',
  [`${client}-A-metadata`]: '{"totalChunks":3}',
  [`${client}-A-chunk-0`]: 'a',
  [`${client}-A-chunk-1`]: 'b',
  [`${client}-A-chunk-2`]: 'c',
  [`${client}-A-complete`]: 'true',
  [`${client}-latest`]: 'A',
  [`${session}-B-metadata`]: '{"totalChunks":"1"}',
  [`${session}-B-chunk-0`]: 'd',
  [`${session}-B-complete`]: 'true',
}

beforeEach(async () => {
  for (const key of await keyValue.getAllKeys()) await keyValue.removeItem(key)
  secureItems.clear()
  for (const [key, value] of Object.entries(savedSignIn)) secureItems.set(key, value)
  secureItems.set('guest-credential', 'ours')
})

it.each([
  { items: {}, left: ['guest-credential'], why: 'this installation has never stored anything' },
  { items: { [MARKER]: '' }, left: ['guest-credential'], why: 'an empty marker marks nothing' },
  {
    items: { [`${storageNamespace}:user-data-v2:acc`]: '1' },
    left: [...Object.keys(savedSignIn), 'guest-credential'],
    why: 'the sign-in belongs to data that is here',
  },
  {
    items: { [MARKER]: '1' },
    left: [...Object.keys(savedSignIn), 'guest-credential'],
    why: 'it was done before',
  },
])('leaves $left.length secure items when $why', async ({ items, left }) => {
  for (const [key, value] of Object.entries(items)) await keyValue.setItem(key, value)
  await reconcileInstallation()
  expect([...secureItems.keys()]).toEqual(left)
  expect(await keyValue.getItem(MARKER)).toBe('1')
})

it('begins again at the next start when it could not finish', async () => {
  secureItems.set(`${session}-B-metadata`, 'not JSON')
  await expect(reconcileInstallation()).rejects.toThrow()
  expect(await keyValue.getItem(MARKER)).toBeNull()
  secureItems.delete(`${session}-B-metadata`)
  await reconcileInstallation()
  expect(await keyValue.getItem(MARKER)).toBe('1')
})
