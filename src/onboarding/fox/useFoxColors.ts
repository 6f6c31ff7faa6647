/*
 * Builds the fox's palette from the active theme. The memo returns the same object until the theme
 * changes, so parts that compare their props see no new colors on a frame. The palette's type
 * follows from the object itself, so an added color reaches it without a second list.
 */
import { useMemo } from 'react'
import { useActiveTheme } from '@/ui/theme/activeTheme'
import type { ThemeColor } from '@/ui/theme/activeTheme'
import { themeColor } from '@/ui/theme/themeValue'

export type FoxColors = ReturnType<typeof useFoxColors>

/** Looked up once for a theme, not for every frame. */
export function useFoxColors() {
  const theme = useActiveTheme()
  return useMemo(() => {
    // The fallback keeps each entry a string when the lookup gives null or undefined.
    const color = (name: ThemeColor) => themeColor(name, theme) ?? ''
    // The whites of its eyes and of its things stay white at night.
    const light = (name: ThemeColor) => themeColor(name, 'light') ?? ''
    return {
      fur: color('onboarding-fox-fur'),
      mitten: color('onboarding-fox-mitten'),
      iris: color('onboarding-fox-iris'),
      pupil: color('onboarding-fox-pupil'),
      outline: color('onboarding-fox-outline'),
      tabletShell: color('onboarding-tablet-shell'),
      tabletRim: color('onboarding-tablet-rim'),
      camera: color('onboarding-tablet-camera'),
      lens: color('onboarding-tablet-lens'),
      cardRim: color('onboarding-card-rim'),
      action: color('action'),
      emblem: color('launch-surface'),
      canvas: light('canvas'),
      sheet: light('sheet'),
      rule: color('rule'),
      shadow: color('shadow-ink'),
      success: color('success'),
      warning: color('warning'),
    }
  }, [theme])
}
