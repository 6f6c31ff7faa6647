import { expect, it } from 'vitest'
import { appSyncSchema } from '@/lib/replica/schema'
import { persistentStateRegistry, requireUploadPolicy } from './persistentState'

it('knows every table of the replica, and no other', () => {
  const tables = appSyncSchema.tables.map(({ name }) => name)
  expect(Object.keys(persistentStateRegistry).sort()).toEqual(tables.sort())
})

it('lets only what the learner writes leave the device', () => {
  const uploaded = Object.keys(persistentStateRegistry).filter((table) => {
    try {
      return requireUploadPolicy(table)
    } catch {
      return false
    }
  })
  expect(uploaded).toHaveLength(11)
  expect(() => requireUploadPolicy('local_state_commands')).toThrow('not client-uploadable')
  expect(() => requireUploadPolicy('toString')).toThrow('Unregistered persistent state: toString')
})
