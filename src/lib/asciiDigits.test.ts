import { expect, it } from 'vitest'
import { asciiDigits } from './asciiDigits'

it('reads the digits of any number pad', () => {
  const pads = ['arab', 'arabext', 'deva', 'beng', 'mymr', 'latn']
  const typed = pads.map((pad) => new Intl.NumberFormat(`en-u-nu-${pad}`).format(1234567890))
  expect(typed.map(asciiDigits)).toEqual(pads.map(() => expect.stringMatching(/^1.234.567.890$/)))
})
