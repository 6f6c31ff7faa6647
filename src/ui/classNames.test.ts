/*
 * Guards cn against class names that it does not know. Quoted words are gathered from the sources
 * outside the tests, those that a full tailwind-merge with ownNames recognises are kept as
 * classes, and cn has to recognise each of them too.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { extendTailwindMerge } from 'tailwind-merge'
import { expect, it } from 'vitest'
import { cn, ownNames } from './classNames'

const sources = join(import.meta.dirname, '..')

it('knows every class that the application uses', () => {
  const words = new Set<string>()
  for (const file of readdirSync(sources, { recursive: true, encoding: 'utf8' })) {
    if (!/\.tsx?$/.test(file) || /\.test\./.test(file)) continue
    const texts = readFileSync(join(sources, file), 'utf8').matchAll(/'([^'\n]*)'|"([^"\n]*)"/g)
    for (const [, single, double] of texts) {
      for (const word of (single ?? double ?? '').split(' ')) words.add(word)
    }
  }
  const whole = extendTailwindMerge(ownNames)
  // A class that is known yields to itself.
  const isKnownTo = (merge: typeof cn) => (word: string) => merge(word, word) === word
  // An unknown word comes back twice, as 'foo foo', and drops out here; 'p-4 p-4' shrinks to 'p-4'
  // and stays.
  const classes = [...words].filter(isKnownTo((...names) => whole(names.join(' '))))
  // An empty list would pass the next expectation, so this proves that the search found classes at
  // all.
  expect(classes.length).toBeGreaterThan(300)
  expect(classes.filter((name) => !isKnownTo(cn)(name))).toEqual([])
})
