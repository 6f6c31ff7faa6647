import { expect, it } from 'vitest'
import { asciiDigits } from './asciiDigits'

it.each([
  ...['arab', 'arabext', 'nkoo', 'deva', 'beng', 'guru', 'gujr', 'orya', 'tamldec', 'telu', 'knda'],
  ...['mlym', 'thai', 'laoo', 'tibt', 'mymr', 'khmr', 'olck', 'mtei', 'latn'],
])('reads the digits of a number pad: %s', (digits) => {
  const typed = new Intl.NumberFormat(`en-u-nu-${digits}`, { useGrouping: false })
  expect(asciiDigits(typed.format(1234567890))).toBe('1234567890')
})
