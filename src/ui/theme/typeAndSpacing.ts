/*
 * Holds type sizes, font faces and lengths as tables from variable name to value. A value is a
 * number, a text or a reference to another variable, which stays unresolved here and is followed
 * by name when the variable is read. The type table is generated from two scales with one row per
 * step, while faces and lengths are written out. Those two use `satisfies`, which checks them and
 * keeps their exact keys known to the compiler; the generated table is known only as a general
 * ThemeTable.
 */
import { ref } from './expressions.ts'
import type { ThemeTable } from './expressions.ts'

/** Name, size, line height, letter spacing. */
const typeScale = [
  ['display', 32, 38, 0],
  ['heading', 24, 31, 0.24],
  ['subheading', 20, 27, 0.4],
  ['title', 17, 23, 0],
  ['label', 16, 22, 0.03],
  ['prose', ref('--text-ui-label'), 25, ref('--tracking-ui-label')],
  ['body', 15, 22, 0.06],
  ['detail', 14, 21, 0.09],
  ['footnote', 13, 19, 0.13],
  ['caption', 12, 17, 0.16],
  ['micro', 11, 14, 0.19],
] as const

/** The component kit's own scale. Each step lands on one of ours. */
const kitScale = [
  ['xs', 12, 17],
  ['sm', 14, 21],
  ['base', 16, 22],
  ['lg', 17, 23],
  ['xl', 20, 27],
  ['2xl', 24, 31],
  ['3xl', 24, 31],
  ['4xl', 32, 38],
] as const

/**
 * A row of the first scale becomes three variables: 'label' gives `--text-ui-label` 16,
 * `--text-ui-label--line-height` 22 and `--tracking-ui-label` 0.03. A row of the kit's scale
 * becomes two, without tracking. Prose refers to the size and tracking of 'label', so changing
 * those moves both, while its line height of 25 is its own. Renaming a step renames its variables,
 * and references to them, such as the one from `--leading-metric-value` to the line height of
 * 'subheading', must change too, or they resolve to nothing.
 */
export const type: ThemeTable = {
  ...Object.fromEntries(
    typeScale.flatMap(([name, size, lineHeight, tracking]) => [
      [`--text-ui-${name}`, size],
      [`--text-ui-${name}--line-height`, lineHeight],
      [`--tracking-ui-${name}`, tracking],
    ]),
  ),
  ...Object.fromEntries(
    kitScale.flatMap(([name, size, lineHeight]) => [
      [`--text-${name}`, size],
      [`--text-${name}--line-height`, lineHeight],
    ]),
  ),
  '--tracking-tight': 0,
  '--leading-relaxed': 1.63,
  '--leading-metric-value': ref('--text-ui-subheading--line-height'),
  '--leading-resource-total': 28,
  '--leading-resource-description': 17,
}

/** Every weight is a face of its own: a weight class sets the family, never a number. */
export const faces = {
  '--font-normal': 'Inter_400Regular',
  '--font-medium': 'Inter_500Medium',
  '--font-semibold': 'Inter_600SemiBold',
  '--font-bold': 'Inter_700Bold',
  '--font-sans':
    '-apple-system, BlinkMacSystemFont, Segoe UI, Roboto, Helvetica Neue, Noto Sans, Arial, sans-serif, Apple Color Emoji, Segoe UI Emoji, Segoe UI Symbol, Noto Color Emoji',
  '--font-mono':
    'ui-monospace, SFMono-Regular, Menlo, Monaco, Consolas, Liberation Mono, Courier New, monospace',
  '--default-font-family': ref('--font-sans'),
  '--default-mono-font-family': ref('--font-mono'),
} satisfies ThemeTable

/** Lengths that classes name as widths, heights, gaps or insets. */
export const spacing = {
  '--spacing': 4,
  '--container-xs': 320,

  // Page layout
  '--spacing-page': 16,
  '--spacing-section': 24,
  '--spacing-card': 16,
  '--spacing-stack': 12,
  '--spacing-inline': 8,
  '--spacing-tight': 4,

  // Navigation bar
  '--spacing-navigation-height': 52,
  '--spacing-navigation-action': 40,
  '--spacing-navigation-inset': 8,

  // Settings cells
  '--spacing-cell-inset': 16,
  '--spacing-cell-gap': 8,
  '--spacing-cell-description-gap': 10,
  '--spacing-cell-group-inset': 8,
  '--spacing-cell-group-block': 6,

  // Search field and in-page tabs
  '--spacing-search-field': 36,
  '--spacing-tab-bar': 40,

  // Sheet grabber
  '--spacing-sheet-indicator-width': 36,
  '--spacing-sheet-indicator-height': 4,

  // Storage usage
  '--spacing-usage-meter': 16,
  '--spacing-usage-legend-dot': 8,
  '--spacing-resource-action': 28,

  // Dialogs and progress
  '--spacing-confirmation-dialog': 280,
  '--spacing-dialog-action': 47.5,
  '--spacing-dialog-rule': 0.5,
  '--spacing-progress-hud': 55,

  // Notices
  '--spacing-notice-touch': 44,
  '--spacing-notice-action': 52,
  '--spacing-notice-lip': 4,
  '--spacing-notice-art': 96,
  '--spacing-notice-primary': 220,
  '--spacing-notice-modal': 360,
  '--spacing-notice-dialog': 22,

  // Conversation input
  '--spacing-conversation-question': 6,
  '--spacing-conversation-input': 44,
  '--spacing-conversation-input-inset': 1,
  '--spacing-conversation-send-height': 36,
  '--spacing-conversation-send-width': 56,
} satisfies ThemeTable
