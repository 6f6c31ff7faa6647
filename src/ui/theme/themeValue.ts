/*
 * Resolves a theme variable to a plain value outside of CSS. themeValue finds the expression for a
 * name, evaluate reduces it, and references lead back to themeValue with the same theme until a
 * literal is reached. References must therefore not form a circle. Colours are mixed and faded as
 * hex strings with six or eight digits.
 */
import { appColors, derivedColors, palette, semanticColors, sharedColors } from './colors.ts'
import type { ThemeExpression, ThemeTable } from './expressions.ts'
import { motion, radii, shadows, sharedShadows, strokesAndOpacities } from './shape.ts'
import { faces, spacing, type } from './typeAndSpacing.ts'

const THEMES = ['light', 'dark'] as const
export type Theme = (typeof THEMES)[number]

/**
 * Each entry is a pair, light first and dark second.
 */
const themed = { ...semanticColors, ...appColors, ...shadows }
/**
 * One expression serves both themes here, yet its result can differ between them when it refers to
 * a themed name. Of two equal keys, the later spread wins.
 */
const shared: ThemeTable = {
  ...palette,
  ...derivedColors,
  ...sharedColors,
  ...sharedShadows,
  ...radii,
  ...motion,
  ...strokesAndOpacities,
  ...type,
  ...faces,
  ...spacing,
  '--theme': 'default',
}

export const THEME_VARIABLES: readonly string[] = [...Object.keys(shared), ...Object.keys(themed)]

/** The value of a theme variable: text for colours, shadows, durations and faces, a number for lengths and opacities. */
export function themeValue(name: string, theme: Theme): string | number | undefined {
  if (name === 'currentColor') return theme === 'dark' ? '#ffffff' : '#000000'
  // A themed entry takes precedence over a shared one of the same name. Own properties only, so
  // that `toString` is unknown instead of a function.
  const expression = Object.hasOwn(themed, name)
    ? themed[name as keyof typeof themed][theme === 'dark' ? 1 : 0]
    : Object.hasOwn(shared, name)
      ? shared[name]
      : undefined
  return expression === undefined ? undefined : evaluate(expression, theme)
}

/** A colour by its name in class names: `ink-secondary` for `--color-ink-secondary`. */
export function themeColor(name: string, theme: Theme): string | undefined {
  const value = themeValue(`--color-${name}`, theme)
  return typeof value === 'string' ? value : undefined
}

function evaluate(expression: ThemeExpression, theme: Theme): string | number | undefined {
  if (typeof expression !== 'object') return expression
  switch (expression.kind) {
    case 'ref':
      return themeValue(expression.name, theme)
    case 'either':
      // Only undefined leads to the second name; a 0 counts as a value.
      return themeValue(expression.first, theme) ?? themeValue(expression.second, theme)
    case 'times': {
      const value = themeValue(expression.name, theme)
      // Text can't be multiplied, so a factor on a colour or an unknown name gives undefined
      // instead of NaN.
      return typeof value === 'number' ? value * expression.factor : undefined
    }
    case 'curve':
      return `cubic-bezier(${expression.points.join(', ')})`
    case 'mix': {
      const [first, firstWeight, second, secondWeight] = expression.parts
      return mixColors(
        String(evaluate(first, theme)),
        firstWeight / 100,
        String(evaluate(second, theme)),
        secondWeight / 100,
      )
    }
  }
}

/** As CSS mixes: alpha goes into the colours first, and weights that don't reach 1 leave the mix translucent. */
function mixColors(
  first: string,
  firstWeight: number,
  second: string,
  secondWeight: number,
): string {
  // Weights of 0.6 and 0.2 add up to 0.8: the colours are mixed 75 to 25, and two opaque ones give
  // an opacity of 0.8.
  const sum = firstWeight + secondWeight
  const opacity = Math.min(1, sum)
  const [a, b] = [channels(first), channels(second)]
  const [p, q] = [(firstWeight / sum) * a.alpha, (secondWeight / sum) * b.alpha]
  const alpha = p + q
  // Dividing by alpha takes it out of the colours again. Half `#ff0000` and half `#00000000` give
  // `#ff000080`: still full red, not a darker one. With no alpha at all the division would be 0 /
  // 0.
  const rgb = a.rgb.map((value, index) =>
    alpha === 0 ? 0 : (value * p + (b.rgb[index] ?? 0) * q) / alpha,
  )
  return toHex(rgb, alpha * opacity)
}

/** A colour at part of its strength. */
export function fadeColor(color: string, opacity: number): string {
  // Multiplies the alpha the colour already has: `#00000080` at 0.5 becomes `#00000040`.
  const { rgb, alpha } = channels(color)
  return toHex(rgb, alpha * opacity)
}

function channels(color: string): { rgb: number[]; alpha: number } {
  // Expects `#rrggbb` or `#rrggbbaa`. Without alpha digits the last slice is empty and counts as
  // 'ff', opaque.
  const bytes = [1, 3, 5, 7].map((at) => parseInt(color.slice(at, at + 2) || 'ff', 16))
  return { rgb: bytes.slice(0, 3), alpha: (bytes[3] ?? 255) / 255 }
}

function toHex(rgb: readonly number[], alpha: number): string {
  // Opaque colours keep the short form with six digits.
  const bytes = alpha < 1 ? [...rgb, alpha * 255] : rgb
  return `#${bytes.map((byte) => Math.round(byte).toString(16).padStart(2, '0')).join('')}`
}
