/*
 * Holds the theme's shadows, corner radii, motion and strokes as tables of variables. Many entries
 * are references to others, which are followed only when a value is asked for, so an entry may
 * name a variable from another table or one further down. Only the first table has a pair for
 * light and dark; the rest have one expression for both. The satisfies clauses check the entries
 * and still keep the exact names in each table's type.
 */
import { curve, either, ref, times } from './expressions.ts'
import type { ThemeTable, ThemedTable } from './expressions.ts'

/** [light, dark]. The dark theme lifts nothing off the page: no shadow for surfaces and fields, an inner light for overlays. */
export const shadows = {
  '--surface-shadow': [
    '0 2 4 0 #0000000a, 0 1 2 0 #0000000f, 0 0 1 0 #0000000f',
    '0 0 0 0 #00000000 inset',
  ],
  '--field-shadow': [
    '0 2 4 0 #0000000a, 0 1 2 0 #0000000f, 0 0 1 0 #0000000f',
    '0 0 0 0 #00000000 inset',
  ],
  '--overlay-shadow': [
    '0 2 8 0 #00000005, 0 -6 12 0 #00000003, 0 14 28 0 #00000008',
    '0 0 1 0 #ffffff33 inset',
  ],
  '--shadow-float': ['0 8 24 -10 #1c19171f', '0 12 32 -20 #000000cc'],
} satisfies ThemedTable

/**
 * One expression for both themes can still differ between them: --shadow-md leads to
 * --shadow-float, which has its own light and dark value.
 */
export const sharedShadows = {
  '--shadow-card': '0 1 2 #1c19170a',
  '--shadow-surface': ref('--surface-shadow'),
  '--shadow-field': ref('--field-shadow'),
  '--shadow-overlay': ref('--overlay-shadow'),
  '--shadow-md': ref('--shadow-float'),
  '--shadow-sm': '0 0 0 0 #00000000',
} satisfies ThemeTable

/**
 * Plain numbers come first, and the general scale below refers to them. With --radius-group at 16,
 * --radius is 16 and --radius-4xl is 4 times that, 64; --radius-field is 16 too, and would take
 * the 22 of --radius-xl only if --field-radius had no value. The other entries of 16, such as
 * --radius-button-lg, are written out and don't follow a change of --radius-group.
 */
export const radii = {
  '--radius-tag': 6,
  '--radius-thumb': 10,
  '--radius-button-sm': 10,
  '--radius-button-md': 12,
  '--radius-button-lg': 16,
  '--radius-group': 16,
  '--radius-reading-card': 16,
  '--radius-subtitle': 12,
  '--radius-sheet': 22,
  '--radius-notice': 12,
  '--radius-notice-action': 16,
  '--radius-notice-art': 20,
  '--radius-notice-dialog': 22,
  '--radius-startup-update': 28,
  '--radius-progress-hud': 4,
  '--radius-usage-meter': 5,
  '--radius-conversation-input': 999,
  '--radius-conversation-input-expanded': 24,
  '--radius-conversation-question': 12,

  '--radius': ref('--radius-group'),
  '--radius-xs': ref('--radius-tag'),
  '--radius-sm': ref('--radius-thumb'),
  '--radius-md': ref('--radius-button-md'),
  '--radius-lg': ref('--radius-button-lg'),
  '--radius-xl': ref('--radius-sheet'),
  '--radius-2xl': ref('--radius-sheet'),
  '--radius-3xl': ref('--radius-sheet'),
  '--radius-4xl': times('--radius', 4),
  '--field-radius': ref('--radius-group'),
  '--radius-field': either('--field-radius', '--radius-xl'),
} satisfies ThemeTable

/**
 * Durations are strings with their unit, unlike the bare numbers of the radii. The curves hold the
 * two control points of a cubic Bézier as x1, y1, x2, y2.
 */
export const motion = {
  '--pelto-duration-micro': '140ms',
  '--pelto-duration-short': '220ms',
  '--pelto-duration-scene': '420ms',
  '--pelto-duration-scene-slow': '620ms',
  '--pelto-ease-out': curve(0.16, 1, 0.3, 1),
  '--pelto-ease-in': curve(0.55, 0, 1, 0.45),
  '--pelto-ease-in-out': curve(0.65, 0, 0.35, 1),
  '--pelto-ease-scene': curve(0.2, 0.9, 0.25, 1),
  '--ease-scene': ref('--pelto-ease-scene'),
  '--ease-out': curve(0, 0, 0.2, 1),
  '--default-transition-duration': '150ms',
  '--default-transition-timing-function': curve(0.4, 0, 0.2, 1),
} satisfies ThemeTable

/**
 * --border-width-field-width takes --field-border-width while that has a value, so changing
 * --border-width alone leaves it at 1.
 */
export const strokesAndOpacities = {
  '--stroke-conversation-input': 0.5,
  '--border-width': 1,
  '--field-border-width': 1,
  '--border-width-field-width': either('--field-border-width', '--border-width'),
  '--opacity-disabled': 0.5,
  '--opacity-disabled-muted': 0.4,
  '--opacity-path-guide-pressed': 0.6,
} satisfies ThemeTable
