import { DECONJUGATION_RULES, type DeconjugationRule } from './deconjugationRules.ts'
import { DICTIONARY_SEARCH_LIMITS } from './searchLimits.ts'

/** A dictionary form that a text may be an inflection of. */
export type DeconjugatedForm = {
  key: string
  /** The conjugation class that the word must have. */
  tag: string
  /** The outermost inflection first. */
  steps: readonly string[]
}

export type Deconjugator = (text: string) => { forms: DeconjugatedForm[] }

const { maxDeconjugationUtf16, maxDeconjugationDepth, maxDeconjugationStates, maxTextGrowth } =
  DICTIONARY_SEARCH_LIMITS
const JAPANESE = /[\u3041-\u30ff\p{Script=Han}]/u
const DICTIONARY_FORM_TAG = /^(v[1-5ksz]|adj-)/

/** One ending of a rule: `suffix` gives way to `ending`. */
type DeconjugationVariant = {
  type: DeconjugationRule['type']
  context: DeconjugationRule['contextrule']
  ending: string
  suffix: string
  tag: string | null
  conjugatedTag: string | null
  detail: string
}

type State = { text: string; tag: string | null; steps: readonly string[]; depth: number }

/** Undoes one inflection after the other, the shortest ways first. */
export function createDeconjugator(rules: readonly DeconjugationRule[]): Deconjugator {
  const variants = rules.flatMap(variantsOf)
  // Nothing is known of the text itself. From then on each step says which ones may come before it.
  const outermost = suffixTree()
  const inner = new Map<string | null, SuffixTree>()
  for (const variant of variants) {
    const { type, detail, conjugatedTag } = variant
    if (type !== 'neverfinalrule' && detail !== '') addVariant(outermost, variant)
    if (type === 'onlyfinalrule') continue
    const before = inner.get(conjugatedTag) ?? suffixTree()
    inner.set(conjugatedTag, before)
    addVariant(before, variant)
  }

  return (input) => {
    const forms: DeconjugatedForm[] = []
    if (input.length > maxDeconjugationUtf16 || !JAPANESE.test(input)) return { forms }
    const queue: State[] = [{ text: input, tag: null, steps: [], depth: 0 }]
    const seen = new Set<string>()

    for (const { text, tag, steps, depth } of queue) {
      if (depth >= maxDeconjugationDepth || text.length > input.length + maxTextGrowth) continue
      let suffixes = depth === 0 ? outermost : inner.get(tag)
      for (let start = text.length; suffixes; start -= 1) {
        for (const variant of suffixes.variants) {
          const stem = text.slice(0, start)
          const next = stem + variant.ending
          if (!fits(variant, stem) || next === '' || next === input) continue
          const pair = `${next} ${variant.tag}`
          if (seen.has(pair)) continue
          if (queue.length >= maxDeconjugationStates) return { forms }
          seen.add(pair)
          const taken = variant.detail ? [...steps, variant.detail] : steps
          queue.push({ text: next, tag: variant.tag, steps: taken, depth: depth + 1 })
          if (variant.tag && DICTIONARY_FORM_TAG.test(variant.tag)) {
            forms.push({ key: next, tag: variant.tag, steps: taken })
          }
        }
        suffixes = suffixes.longer?.get(text.charCodeAt(start - 1))
      }
    }
    return { forms }
  }
}

let deconjugate: Deconjugator | undefined

/** Prepares the rules at the first search, since the start of the application has no use for them. */
export const deconjugateDictionaryQuery: Deconjugator = (text) => {
  deconjugate ??= createDeconjugator(DECONJUGATION_RULES.rules)
  return deconjugate(text)
}

// "v1inftrap" is no condition here: it keeps a text from leading back to itself, and none does.
function fits({ type, context }: DeconjugationVariant, stem: string): boolean {
  if (type === 'rewriterule') return stem === ''
  if (context === 'saspecial') return !stem.endsWith('さ')
  if (context === 'temirurule') return /[てで]$/.test(stem)
  return true
}

function variantsOf(rule: DeconjugationRule): DeconjugationVariant[] {
  const [suffixes, tags, conjugatedTags] = [rule.con_end, rule.dec_tag, rule.con_tag].map(listOf)
  return listOf(rule.dec_end).map((ending, index) => ({
    type: rule.type,
    context: rule.contextrule,
    ending,
    suffix: suffixes?.[index] ?? suffixes?.[0] ?? '',
    tag: tags?.[index] ?? tags?.[0] ?? null,
    conjugatedTag: conjugatedTags?.[index] ?? conjugatedTags?.[0] ?? null,
    detail: rule.detail,
  }))
}

function listOf(value: string | readonly string[]): readonly string[] {
  return typeof value === 'string' ? [value] : value
}

/** The variants of one suffix, and under the character before it those of longer ones. */
type SuffixTree = { variants: DeconjugationVariant[]; longer?: Map<number, SuffixTree> }

const suffixTree = (): SuffixTree => ({ variants: [] })

function addVariant(tree: SuffixTree, variant: DeconjugationVariant): void {
  let node = tree
  for (let index = variant.suffix.length - 1; index >= 0; index -= 1) {
    const character = variant.suffix.charCodeAt(index)
    node.longer ??= new Map()
    const next = node.longer.get(character) ?? suffixTree()
    node.longer.set(character, next)
    node = next
  }
  node.variants.push(variant)
}
