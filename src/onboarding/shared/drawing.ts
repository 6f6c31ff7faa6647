import type { ReactNode } from 'react'
import { useActiveTheme } from '@/ui/theme/activeTheme'
import type { ThemeColor } from '@/ui/theme/activeTheme'
import { themeColor } from '@/ui/theme/themeValue'

export type Palette = (name: ThemeColor) => string

/** Shapes by the id that they stand for. */
export type Drawings = Partial<Record<string, (color: Palette) => ReactNode>>

/** For a drawing of many colours. */
export function usePalette(): Palette {
  const theme = useActiveTheme()
  return (name) => themeColor(name, theme) ?? ''
}

/** The looks of a line with round ends. */
export const line = (stroke: string, strokeWidth: number) =>
  ({ stroke, strokeWidth, fill: 'none', strokeLinecap: 'round', strokeLinejoin: 'round' }) as const
