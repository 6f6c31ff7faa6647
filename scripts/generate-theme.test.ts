import { expect, it } from 'vitest'
import { isThemeCssCurrent } from './generate-theme'

it('has written the present theme tables (else run `node scripts/run.mjs generate-theme`)', () => {
  expect(isThemeCssCurrent()).toBe(true)
})
