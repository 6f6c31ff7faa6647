import { expect, it } from 'vitest'
import { nextSubtitleFit, UNMEASURED_FIT } from './subtitleFit'

const BOX = { width: 360, height: 120 }

it.each([
  { height: 120, tries: 1, scale: 1, why: 'it fits as it is' },
  { height: 200, tries: 10, scale: 0.599609375, why: 'it fits up to 0.6' },
  { height: 1e6, tries: 10, scale: 1 / 512, why: 'it never fits' },
])('settles at $scale when $why', ({ height, tries, scale }) => {
  let fit = UNMEASURED_FIT
  let measurements = 0
  for (; !fit.settled; measurements += 1) fit = nextSubtitleFit(fit, { ...fit, height }, BOX)
  expect([fit.scale, measurements]).toEqual([scale, tries])
  expect(nextSubtitleFit(fit, { scale, height }, BOX)).toBe(fit)
})

it("doesn't judge a try by the measurement of the one before", () => {
  const late = { scale: 1, height: 200 }
  const fit = nextSubtitleFit(UNMEASURED_FIT, late, BOX)
  expect(nextSubtitleFit(fit, late, BOX)).toBe(fit)
})
