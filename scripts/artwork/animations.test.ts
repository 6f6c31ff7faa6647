import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { ANIMATION_FILES } from './animations'

it.each(ANIMATION_FILES)(
  'packages $file as it is drawn now (else run `node scripts/run.mjs draw-artwork .riv`)',
  ({ file, bytes }) => {
    const packaged = readFileSync(new URL(`../../assets/${file}`, import.meta.url))
    expect(packaged.equals(bytes)).toBe(true)
  },
)
