/*
 * Typed names come back trimmed and in the platform's spelling; rows without an expected zone must
 * throw.
 */
import { expect, it } from 'vitest'
import { normalizeTimeZone } from './normalizeTimeZone'

it.each([
  [' asia/shanghai ', 'Asia/Shanghai'],
  ['UTC', 'UTC'],
  ['+08:00', undefined],
  ['Mars/Base', undefined],
  [' ', undefined],
])('takes "%s" as %s', (text, zone) => {
  if (zone) expect(normalizeTimeZone(text)).toBe(zone)
  else expect(() => normalizeTimeZone(text)).toThrow()
})
