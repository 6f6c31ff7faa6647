import { extendTailwindMerge } from 'tailwind-merge'
import { THEME_VARIABLES } from './theme/themeValue'

export type ClassNames =
  | string
  | number
  | boolean
  | null
  | undefined
  | readonly ClassNames[]
  | { readonly [className: string]: unknown }

/** Joins class names. Where two of them set the same thing, the later one stays. */
export const cn = (...inputs: readonly ClassNames[]): string => merge(flatten(inputs).join(' '))

function flatten(input: ClassNames): string[] {
  if (!input || typeof input === 'boolean') return []
  if (typeof input !== 'object') return [String(input)]
  if (isList(input)) return input.flatMap(flatten)
  return Object.keys(input).filter((name) => input[name])
}

const isList = (input: object): input is readonly ClassNames[] => Array.isArray(input)

/** The names after a prefix: `['page', 'section', …]` for `--spacing-`. */
const named = (prefix: string) =>
  THEME_VARIABLES.filter((name) => name.startsWith(prefix) && !name.endsWith('--line-height')).map(
    (name) => name.slice(prefix.length),
  )

// Without our names `text-ui-label` counts as a colour and `p-page` never yields to `p-4`.
const merge = extendTailwindMerge({
  extend: {
    theme: {
      text: named('--text-'),
      tracking: named('--tracking-'),
      leading: named('--leading-'),
      spacing: named('--spacing-'),
      radius: named('--radius-'),
      shadow: named('--shadow-'),
      ease: named('--ease-'),
    },
    classGroups: { opacity: [{ opacity: named('--opacity-') }] },
  },
})
