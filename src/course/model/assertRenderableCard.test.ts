/*
 * Runs the card check with the app's own tracing images: a hiragana and a katakana pass, while a
 * kanji without a drawing is refused with the message for write cards.
 */
import { expect, it } from 'vitest'
import { assertRenderableCard } from './assertRenderableCard'
import { card, exercises } from './cards.fixture'

const write = (kana: string) => card({ ...exercises.write, tracingId: kana, target: kana })

it.each(['あ', 'ポ'])('can show how %s is written', (kana) => {
  expect(() => assertRenderableCard(write(kana))).not.toThrow()
})

it('refuses to have written what it has no drawing of', () => {
  const message = 'write: missing or mismatched tracing asset'
  expect(() => assertRenderableCard(write('本'))).toThrow(message)
})
