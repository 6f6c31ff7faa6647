import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { expect, it, vi } from 'vitest'
import { crypto } from '@/platform/crypto'
import { dataDirectory } from '@/platform/dataDirectory.node'
import { keyValue } from '@/platform/key-value'

/** What a new run of the application finds on the device. */
async function restart() {
  vi.resetModules()
  vi.doMock('@/platform/key-value', () => ({ keyValue }))
  const { commitDeviceValue, readDeviceValue } = await import('./deviceValues')
  const { getDeviceDatabase } = await import('./openDeviceDatabase')
  const { clearAccountDeviceData } = await import('./deviceSettings')
  return {
    write: (payload: string) =>
      commitDeviceValue({ id: crypto.randomUuid(), resource: 'reviews', payload }),
    read: () => readDeviceValue('reviews', null, () => {}),
    fail: async (message: string) =>
      (await getDeviceDatabase())
        .readLock(() => Promise.reject(new Error(message)))
        .catch(() => {}),
    close: async () => (await getDeviceDatabase()).close(),
    clear: () => clearAccountDeviceData('user_1'),
  }
}

const files = () => readdirSync(dataDirectory()).filter((name) => name.endsWith('-device-state.db'))

function spoil(table: string): void {
  const path = join(dataDirectory(), files().at(0)!)
  const file = new Database(path)
  const root = file.prepare('SELECT rootpage FROM sqlite_master WHERE name = ?').pluck()
  const page = (root.get(table) as number | undefined) ?? 1
  file.close()
  const bytes = readFileSync(path)
  writeFileSync(path, bytes.fill(0xee, 4096 * (page - 1), 4096 * page))
}

it.each([
  { part: 'beginning', table: 'sqlite_master' },
  { part: 'list of keys', table: 'sqlite_autoindex_ps_data_local__local_device_values_1' },
  { part: 'values', table: 'ps_data_local__local_device_values' },
])('begins a new file once the $part of the old one can’t be read', async ({ table }) => {
  const first = await restart()
  await first.write('1')
  await first.close()
  spoil(table)

  const second = await restart()
  await second.write('2').catch(() => {}) // may be the first to come to the damage
  await second.write('3')
  expect(await second.read()).toBe('3')
  await second.close()

  const third = await restart()
  expect(await third.read()).toBe('3')
  expect(files()).toHaveLength(2)
  await third.clear()
  expect(files()).toHaveLength(1)
  await third.close()
})

it('keeps a file that can’t be read only for a moment', async () => {
  const findDamage = vi.fn().mockResolvedValueOnce('unable to get the page. error code=8458')
  vi.doMock('@/platform/sql/findDamage', () => ({ findDamage }))
  const { write, read, fail, close } = await restart()
  await write('1')
  await fail('database disk image is malformed')
  expect(await read()).toBe('1')
  await close()
})
