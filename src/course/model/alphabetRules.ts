/*
 * Checks the kana rows and reviews of a course path. `assertAlphabetNode` looks at one node: its
 * script, its ID and, for a review, the rows it lists. `assertReviewScopes` needs the nodes
 * together, because it compares a review's characters with those of the rows it names.
 */
import { isFilled, isRecord, isTextList } from '@/lib/valueChecks'
import { areDistinct } from './cardRule'
import { catalogRule, type Named } from './catalogRule'
import type { PathNode } from './courseDirectory'

/**
 * A pattern takes exactly one character, so きゃ as a single entry is refused. An unknown script
 * finds no pattern and is refused too.
 */
const SCRIPTS = new Map<unknown, RegExp>([
  ['hiragana', /^[\u3041-\u3096]$/],
  ['katakana', /^[\u30a1-\u30fa]$/],
])

/** The rules for a row of kana or a review. `rowIds` are the rows before it in its section. */
export function assertAlphabetNode(
  { id, kind, alphabet }: Named,
  { sectionId, rowIds }: { sectionId: string; rowIds: readonly string[] },
): void {
  catalogRule(isRecord(alphabet), 'alphabet identity')
  const { script, characters, row, reviewStage, reviewNodeIds } = alphabet
  const letter = SCRIPTS.get(script)
  catalogRule(
    letter && areSeveral(characters) && characters.every((character) => letter.test(character)),
    'alphabet row character scope',
  )
  const inItsSection = sectionId.endsWith(`:alphabet:${script}`)
  if (kind !== 'review') {
    const isRow = kind === 'practice' && reviewStage === undefined && reviewNodeIds === undefined
    // In section `x:alphabet:hiragana`, row `k` must have the ID `x:alphabet:hiragana:row:k`.
    const isItsName = isFilled(row) && id === `${sectionId}:row:${row}`
    return catalogRule(inItsSection && isRow && isItsName, 'alphabet row identity')
  }
  const isItsName = isFilled(reviewStage) && id === `${sectionId}:review:${reviewStage}`
  catalogRule(
    inItsSection && isItsName && row === undefined && areSeveral(reviewNodeIds),
    'alphabet cumulative review identity',
  )
  // The order counts as well: a review must list all the rows before it, in their sequence.
  catalogRule(
    areEqual(reviewNodeIds, rowIds),
    'alphabet review must cover preceding rows cumulatively',
  )
}

/** Each review asks for exactly the kana of its rows. */
export function assertReviewScopes(nodes: readonly PathNode[]): void {
  const rows = new Map(
    nodes.filter(({ kind }) => kind === 'practice').map(({ id, alphabet }) => [id, alphabet]),
  )
  for (const { kind, alphabet } of nodes) {
    if (kind !== 'review' || !alphabet) continue
    // The characters are joined in the order of the review's row IDs. Rows あい and かき need a review
    // of あいかき, and かきあい would fail.
    const characters = (alphabet.reviewNodeIds ?? []).flatMap((id) => {
      const row = rows.get(id)
      catalogRule(
        row?.script === alphabet.script,
        'alphabet review references another script or missing row',
      )
      return row.characters
    })
    catalogRule(
      areEqual(characters, alphabet.characters),
      'alphabet review character scope disagrees with rows',
    )
  }
}

const areSeveral = (value: unknown): value is string[] =>
  isTextList(value) && value.length >= 2 && areDistinct(value)

const areEqual = (left: readonly string[], right: readonly string[]) =>
  left.length === right.length && left.every((item, index) => item === right[index])
