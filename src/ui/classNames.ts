import { createTailwindMerge, getDefaultConfig, mergeConfigs } from 'tailwind-merge'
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

// The whole table takes three times as long to build, while the start-up picture waits for it. A class
// of a group that is missing here would never yield to another: a test names it.
const GROUPS = new Set(
  `
  position inset inset-x inset-y top right bottom left z isolation visibility
  display overflow aspect flex flex-direction flex-wrap grow shrink gap gap-x gap-y
  justify-content align-content align-items align-self
  p px py pt pr pb pl m mx my mt mr mb ml size w min-w max-w h min-h max-h
  font-size font-style font-weight font-family fvn-spacing tracking leading
  text-alignment text-color text-decoration text-transform whitespace break wrap
  bg-color rounded rounded-t rounded-b
  border-w border-w-y border-w-t border-w-r border-w-b border-w-l border-style
  border-color border-color-y border-color-t border-color-r border-color-b border-color-l
  outline-style outline-offset outline-w outline-color
  shadow shadow-color opacity filter blur drop-shadow drop-shadow-color
  transition ease transform accent cursor pointer-events touch touch-x touch-y select stroke`.split(
    /\s+/,
  ),
)

// Without our names `text-ui-label` counts as a colour and `p-page` never yields to `p-4`.
export const ownNames = {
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
}

const merge = createTailwindMerge(() => {
  const { classGroups, ...rest } = getDefaultConfig()
  const used = Object.entries(classGroups).filter(([group]) => GROUPS.has(group))
  return mergeConfigs({ ...rest, classGroups: Object.fromEntries(used) }, ownNames)
})
