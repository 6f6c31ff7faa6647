/** How the value of a theme variable is written down. References are followed when a value is asked for, never before. */
export type ThemeExpression =
  | string
  | number
  | { kind: 'ref'; name: string }
  | { kind: 'either'; first: string; second: string }
  | { kind: 'mix'; parts: readonly [ThemeExpression, number, ThemeExpression, number] }
  | { kind: 'times'; name: string; factor: number }
  | { kind: 'curve'; points: readonly [number, number, number, number] }

export type ThemeTable = Readonly<Record<string, ThemeExpression>>
/** [light, dark] */
export type ThemedTable = Readonly<Record<string, readonly [ThemeExpression, ThemeExpression]>>

export const ref = (name: string): ThemeExpression => ({ kind: 'ref', name })

/** The first variable, or the second where the first has no value. */
export const either = (first: string, second: string): ThemeExpression => ({
  kind: 'either',
  first,
  second,
})

/** Two colours with their weights in percent. Weights that miss 100 leave the mix translucent. */
export const mix = (
  first: ThemeExpression,
  firstWeight: number,
  second: ThemeExpression,
  secondWeight: number,
): ThemeExpression => ({ kind: 'mix', parts: [first, firstWeight, second, secondWeight] })

export const times = (name: string, factor: number): ThemeExpression => ({
  kind: 'times',
  name,
  factor,
})

export const curve = (x1: number, y1: number, x2: number, y2: number): ThemeExpression => ({
  kind: 'curve',
  points: [x1, y1, x2, y2],
})
