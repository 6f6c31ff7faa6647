/*
 * Pins what theme variables resolve to in light and dark: plain values, chains of references,
 * products, curves and mixed colours. The first two tables compare chosen names with fixed
 * results. The last test walks through the whole list of variables, so an entry added with a
 * broken reference fails without a case of its own.
 */
import { describe, expect, it } from 'vitest'
import { THEME_VARIABLES, themeValue } from './themeValue'

describe('themeValue', () => {
  // The columns are name, light value, dark value and a reason that appears only in the title. The
  // `toString` row guards the own-property check: a plain lookup would find the inherited
  // function.
  it.each<[string, string | number | undefined, string | number | undefined, string]>([
    ['--color-background', '#ffffff', '#1b1917', 'a shared name follows the themed one'],
    ['--color-status-notice-surface', '#ffffff', '#2c2c2c', 'two references deep'],
    ['--color-field', '#eeede9', '#262321', 'a fallback is not taken while there is a value'],
    ['--link', '#1c1917', '#ff864e', 'links are ink in light and orange in dark'],
    ['--color-path-node-active-depth', '#c23f00', '#c23f00', 'the palette knows no theme'],
    ['--shadow-card', '0 1 2 #1c19170a', '0 1 2 #1c19170a', 'the dark theme leaves it out'],
    ['--radius-4xl', 64, 64, 'a product'],
    ['--text-ui-prose', 16, 16, 'prose has the size of labels'],
    ['--text-ui-prose--line-height', 25, 25, 'and a looser line'],
    ['--leading-metric-value', 27, 27, 'a number through a reference'],
    ['--spacing-dialog-action', 47.5, 47.5, 'half points stay'],
    [
      '--pelto-ease-out',
      'cubic-bezier(0.16, 1, 0.3, 1)',
      'cubic-bezier(0.16, 1, 0.3, 1)',
      'a curve',
    ],
    ['currentColor', '#000000', '#ffffff', 'follows the scheme'],
    ['--color-unheard-of', undefined, undefined, 'no such variable'],
    ['toString', undefined, undefined, 'nor what every object has'],
  ])('%s is %s and %s: %s', (name, light, dark) => {
    expect(themeValue(name, 'light')).toBe(light)
    expect(themeValue(name, 'dark')).toBe(dark)
  })

  // A null colour means that only the opacity is checked.
  it.each([
    ['--color-accent-soft', 'light', '#ea580c', 0.15],
    ['--color-accent-soft', 'dark', '#ff864e', 0.15],
    ['--color-field-hover', 'light', null, 0.92],
    ['--color-field-border-hover', 'dark', null, 0.98],
    ['--color-field-border-focus', 'light', null, 0.96],
    ['--color-path-track', 'dark', '#252220', 1],
  ] as const)('%s in %s mixes to %s at opacity %s', (name, theme, rgb, opacity) => {
    const color = String(themeValue(name, theme))
    if (rgb) expect(color.slice(0, 7)).toBe(rgb)
    // An opaque colour has no alpha digits, hence the 'ff'. Opacity is stored as a byte, so 0.15
    // comes back as 38 / 255, about 0.149, and can only be compared closely.
    expect(parseInt(color.slice(7) || 'ff', 16) / 255).toBeCloseTo(opacity, 2)
  })

  it('has a value for every variable, so no reference leads nowhere', () => {
    // Looking for undefined alone is not enough. Within a mix, an unresolved name becomes the text
    // 'undefined', whose digits parse to NaN, and that ends up inside the colour string.
    const missing = THEME_VARIABLES.filter(
      (name) =>
        themeValue(name, 'light') === undefined ||
        themeValue(name, 'dark') === undefined ||
        /undefined|NaN/.test(`${themeValue(name, 'light')}${themeValue(name, 'dark')}`),
    )
    expect(missing).toEqual([])
  })
})
