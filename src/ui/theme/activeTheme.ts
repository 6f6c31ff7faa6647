import { Uniwind, useUniwind } from 'uniwind'
import type { appColors, derivedColors, sharedColors } from './colors'
import { themeColor, themeValue } from './themeValue'
import type { Theme } from './themeValue'

type Named<Variable> = Variable extends `--color-${infer Name}` ? Name : never

/** A colour as class names call it: `ink-secondary` for `text-ink-secondary`. */
export type ThemeColor = Named<
  keyof typeof appColors | keyof typeof sharedColors | keyof typeof derivedColors
>

/** Repaints everything at once. The appearance setting decides when. */
export const setActiveTheme = (theme: Theme): void => Uniwind.setTheme(theme)

export const useActiveTheme = (): Theme => (useUniwind().theme === 'dark' ? 'dark' : 'light')

/** For shapes, shadows and native views, which take no class names. */
export function useThemeColor(name: ThemeColor): string {
  return themeColor(name, useActiveTheme()) ?? ''
}

/** Any theme variable by its full name; no value for a name that doesn't exist. */
export function useThemeValue(name: string): string | number | undefined {
  return themeValue(name, useActiveTheme())
}
