import { useEffectEvent, useLayoutEffect, useRef, useState, type ComponentRef } from 'react'
import type { View } from 'react-native'
import { whenLaidOut } from '@/platform/laid-out-view'

/**
 * Keeps a wrapped line of words from ending in a row with a lonely one: it is given just the room in
 * which its rows are about equally long, and no more of them. The words keep their sizes for as long
 * as `words` and `layout` are the same.
 */
export function useBalancedRows<Word>(
  words: readonly Word[],
  layout: unknown,
  /** Where a row would rather begin: a particle belongs to the word before it. */
  startsPhrase: (word: Word) => boolean = () => true,
) {
  const ref = useRef<ComponentRef<typeof View>>(null)
  const [balanced, setBalanced] = useState({ words, layout, inset: 0 })
  const isCurrent = balanced.words === words && balanced.layout === layout

  const balance = () => {
    const line = ref.current
    const available = line?.offsetWidth
    if (!available) return
    const widths = Array.from(line.children, ({ clientWidth }) => clientWidth)
    const room = balancedWidth(widths, available, (index) => startsPhrase(words[index]!))
    const inset = (available - room) / 2
    setBalanced((now) => (isCurrent && now.inset === inset ? now : { words, layout, inset }))
  }
  const balanceWords = useEffectEvent(balance)
  useLayoutEffect(() => whenLaidOut(ref.current, balanceWords), [words, layout])
  return { ref, onLayout: balance, inset: isCurrent ? balanced.inset : 0 }
}

/** A measured width is a whole number, and may be off by this much. */
const ROUNDING = 0.5

/**
 * The narrowest room in which words of these widths take no more rows than in the whole, and in which
 * as few of the rows as possible begin within a phrase.
 */
export function balancedWidth(
  widths: readonly number[],
  available: number,
  startsPhrase: (index: number) => boolean,
): number {
  const fewest = rowStarts(widths, available, -ROUNDING).length
  if (fewest === 0) return available
  let best = { room: available, torn: Infinity }
  for (let room = Math.max(...widths); room <= available; room += 1) {
    const starts = rowStarts(widths, room, ROUNDING)
    const torn = starts.filter((index) => !startsPhrase(index)).length
    if (starts.length <= fewest && torn < best.torn) best = { room, torn }
  }
  return best.room
}

/** The words that begin a row, besides the first. */
function rowStarts(widths: readonly number[], room: number, rounding: number): number[] {
  const starts: number[] = []
  let taken = 0
  for (const [index, width] of widths.entries()) {
    if (taken > 0 && taken + width + rounding > room) {
      starts.push(index)
      taken = 0
    }
    taken += width + rounding
  }
  return starts
}
