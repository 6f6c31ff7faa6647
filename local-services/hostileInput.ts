// For tests only. For long runs: `HOSTILE_SEED=7 HOSTILE_ROUNDS=20 npx vitest run hostile`.
import { expect } from 'vitest'
import { createRandom } from './random.ts'

const SEED = Number(process.env.HOSTILE_SEED ?? 1)
const ROUNDS = Number(process.env.HOSTILE_ROUNDS ?? 1)

/** Turns a sound text into a hostile one. */
export type Spoil = (sound: string) => string

type Trial = {
  cases: number
  /** The errors that an attempt may end in, as "name: message". */
  stated: RegExp
  /** Hands the application something spoilt, and uses whatever it has made of that. */
  attempt(spoil: Spoil): unknown
}

/** Every attempt succeeds or ends in a stated error, and some do each. */
export async function expectToWithstand({ cases, stated, attempt }: Trial): Promise<void> {
  const random = createRandom(SEED)
  const accidents = new Map<string, string>()
  const outcomes = new Set<'taken' | 'refused'>()
  for (let left = cases * ROUNDS; left > 0; left -= 1) {
    const changes: string[] = []
    try {
      await attempt((sound) => {
        const { text, change } = spoilt(sound, random)
        changes.push(change)
        return text
      })
      if (changes.length > 0) outcomes.add('taken')
    } catch (error) {
      if (stated.test(String(error))) outcomes.add('refused')
      else accidents.set(String(error).slice(0, 200), changes.join(', '))
    }
  }
  expect(Object.fromEntries(accidents)).toEqual({})
  expect(outcomes).toEqual(new Set(['taken', 'refused']))
  expect({}).not.toHaveProperty('polluted')
}

const POLLUTING = '{"__proto__":{"polluted":1},"constructor":{"prototype":{"polluted":1}}}'

/** As JSON, since most of them don't survive being written as a value. */
const HOSTILE_VALUES = [
  ...['null', 'true', '0', '-1', '0.5', '1e999', '9007199254740993'],
  ...['""', '"__proto__"', '"constructor"', '"../%"', '"\\ud800"', `"${'あ'.repeat(100_000)}"`],
  ...['[]', '[null]', '[{}]', `[${Array(20_000).fill(0)}]`, '['.repeat(500) + ']'.repeat(500)],
  ...['{}', '{"toString":0,"valueOf":0}', POLLUTING],
]
const PLACEHOLDER = '\u0000spoilt'

function spoilt(sound: string, random: () => number): { text: string; change: string } {
  const pick = <T>(items: readonly T[]) => items[Math.floor(items.length * random())]!
  const at = Math.floor(sound.length * random())
  const value = pick(HOSTILE_VALUES)
  const shown = value.slice(0, 30)
  const isJson = sound.startsWith('{')
  if (random() < (isJson ? 0.05 : 0.3)) return { text: sound.slice(0, at), change: `cut at ${at}` }
  if (!isJson) {
    const text = sound.slice(0, at) + value.replaceAll('"', '') + sound.slice(at)
    return { text, change: `${shown} at ${at}` }
  }

  // A field of a long list is as likely as one that is there once, and the outer ones more so.
  const root = { body: JSON.parse(sound) as unknown }
  const depth = random() < 0.4 ? 4 : Infinity
  const fields = Map.groupBy(placesIn(root, '', depth), ({ path }) => path)
  const { holder, key, path } = pick(pick([...fields.values()]))
  const isDropped = holder !== root && random() < 0.1
  holder[key] = isDropped ? undefined : PLACEHOLDER
  return {
    text: JSON.stringify(root.body).replace(JSON.stringify(PLACEHOLDER), () => value),
    change: isDropped ? `no ${path}` : `${path} = ${shown}`,
  }
}

type Place = { holder: Record<string, unknown>; key: string; path: string }

function* placesIn(value: unknown, above: string, depth: number): Generator<Place> {
  if (typeof value !== 'object' || value === null || depth === 0) return
  const holder = value as Place['holder']
  for (const key of Object.keys(holder)) {
    const path = `${above}.${/\d/.test(key) ? '*' : key}` // positions and ids
    yield { holder, key, path }
    yield* placesIn(holder[key], path, depth - 1)
  }
}
