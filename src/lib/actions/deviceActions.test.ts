import { expect, it } from 'vitest'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { crypto } from '@/platform/crypto'
import { keyValue } from '@/platform/key-value'
import { deviceAction, type DeviceActionDefinition } from './deviceActions'

const asNumber = (value: unknown) => {
  if (typeof value !== 'number') throw new Error('Not a number.')
  return value
}
const counter = (key: string, legacyKey?: string) =>
  deviceSetting({ key, defaultValue: 0, decode: asNumber }, legacyKey)

function adding(
  resource: DeviceActionDefinition<number, number, number>['resource'],
  change: Partial<DeviceActionDefinition<number, number, number>> = {},
) {
  return deviceAction({
    key: 'counter.add',
    version: 1,
    resource,
    decode: asNumber,
    reduce: (value, input) => ({ value: value + input, result: value }),
    result: asNumber,
    ...change,
  })
}

it('changes the stored value once for each operation, and shows it to readers at once', async () => {
  await keyValue.setItem('old.counter', '40')
  const setting = counter('counter', 'old.counter')
  const add = adding(setting)
  const operations = [add.prepare(1), add.prepare(1)]
  const receipts = await Promise.all(operations.map((operation) => operation.commit()))
  expect(receipts.map(({ result }) => result)).toEqual([40, 41])
  expect(await operations[0]!.commit()).toEqual(receipts[0])
  expect(setting.snapshot().data).toEqual({ value: 42 })
  expect(await setting.refresh()).toBe(42)
})

it('finds what an operation did by its id', async () => {
  const add = adding(counter('found'))
  const operation = add.prepare(5)
  const receipt = await operation.commit()
  const recovered = await add.recover(operation.id)
  expect(recovered.kind === 'found' && (await recovered.operation.commit())).toEqual(receipt)
  expect(await add.recover(crypto.randomUuid())).toEqual({ kind: 'not-found' })
  await expect(add.recover('7')).rejects.toMatchObject({ fault: { code: 'invalid-operation-id' } })
  await expect(
    adding(counter('found'), { version: 2 }).recover(operation.id),
  ).rejects.toMatchObject({ fault: { code: 'operation-version-unavailable' } })
})

it.each([
  { why: 'the new value is none', change: { reduce: () => ({ value: NaN, result: 0 }) } },
  { why: 'the result is refused', change: { reduce: () => ({ value: 1, result: 'x' as never }) } },
])('stores nothing when $why', async ({ why, change }) => {
  const setting = counter(why)
  const failed = adding(setting, change).prepare(1).commit()
  await expect(failed).rejects.toMatchObject({
    fault: { code: 'device-transition-definition-failed' },
  })
  expect(await setting.refresh()).toBe(0)
})

it('keeps a result of nothing apart from a missing one', async () => {
  const seen: unknown[] = []
  const note = deviceAction({
    key: 'note',
    version: 1,
    resource: counter('void'),
    decode: asNumber,
    reduce: (value: number) => ({ value, result: undefined }),
    result: (value) => void seen.push(value),
  })
  expect((await note.prepare(1).commit()).result).toBeUndefined()
  expect(new Set(seen)).toEqual(new Set([undefined]))
})

it('limits an input to what a receipt may hold, in bytes', () => {
  const text = deviceAction({
    key: 'text',
    version: 1,
    resource: counter('bytes'),
    decode: String,
    reduce: (value: number) => ({ value, result: 0 }),
    result: asNumber,
  })
  const fitting = 'あ'.repeat(21_844) + 'aa' // 65534 bytes and two quotes
  expect(text.prepare(fitting).id).toBeTruthy()
  expect(() => text.prepare(`${fitting}a`)).toThrow('Invalid device action input.')
})

it.each([{ key: '1st' }, { key: 'Upper' }, { key: 'a'.repeat(97) }, { version: 0 }])(
  'refuses the definition %o',
  (change) => {
    expect(() => adding(counter('defined'), change)).toThrow('Invalid device action definition.')
  },
)
