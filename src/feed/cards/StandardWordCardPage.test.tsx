// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen, within } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { FeedLayoutProvider } from '@/feed/pager/FeedLayout'
import { richCard } from './cards.fixture'
import type { StandardWordCard } from './StandardWordCard'
import { StandardWordCardPage } from './StandardWordCardPage'
import { wordCardContent } from './word/wordCardContent'
import { headwordType } from './word/wordCardType'

afterEach(cleanup)

const onSpeakText = vi.fn()
const page = (card: StandardWordCard) => (
  <FeedLayoutProvider>
    <StandardWordCardPage card={card} onSpeakText={onSpeakText} />
  </FeedLayoutProvider>
)
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))
const flip = () => fireEvent.click(screen.getByTestId('word-card-flip-to-back'))
const showsBack = () => !screen.getByTestId('word-card-back').hasAttribute('inert')
const senses = () => within(screen.getByTestId('word-card-senses')).getAllByText(/^to /).length

it('turns over, unfolds its senses, and starts afresh with another word', () => {
  const { rerender } = render(page(richCard))
  expect(showsBack()).toBe(false)
  flip()
  expect([showsBack(), senses()]).toEqual([true, 3])
  press('展开其余 2 条释义')
  expect(senses()).toBe(5)
  press(/召し上がる/)
  expect(onSpeakText).toHaveBeenCalledWith('召し上がる', 'めしあがる')

  rerender(page({ ...richCard, word: '食う' }))
  expect([showsBack(), senses()]).toEqual([false, 3])
})

it('returns to its front when the details go away under it', () => {
  const { rerender } = render(page(richCard))
  flip()
  rerender(page({ word: richCard.word, reading: '', meaning: 'eat' }))
  expect(showsBack()).toBe(false)
  expect(screen.queryByRole('button', { name: '查看详情' })).toBeNull()
})

const sense = { gloss: 'cat', partsOfSpeech: [] }

it.each<[string, Partial<StandardWordCard>, object]>([
  [
    'a kana word has its accent in writing',
    { word: 'ねこ', pos: 'noun', pitchAccent: '1' },
    { reading: undefined, frontMeta: 'noun · 1', backMeta: 'noun · 音调 1' },
  ],
  [
    'lines that repeat the one above are left out',
    { romaji: 'ねこ', meaning: '猫' },
    { romaji: undefined, meaning: undefined },
  ],
  [
    'one bare sense and an empty group are no details',
    { senses: [sense], related: [{ kind: 'related', words: [] }] },
    { hasBackDetails: false, meaning: 'cat' },
  ],
  [
    'an annotation is shown once',
    { senses: [{ ...sense, chinese: ' pet ', explanation: 'pet' }] },
    { hasBackDetails: true, note: 'pet', senses: [{ chinese: 'pet', explanation: undefined }] },
  ],
  [
    'all senses name their reading when one differs',
    {
      pitchAccent: '1',
      senses: [
        { ...sense, reading: 'ねこ', pitchAccent: '1' },
        { ...sense, reading: 'びょう' },
        { ...sense, pitchAccent: '1' },
      ],
    },
    { senses: [{ meta: 'ねこ · 1' }, { meta: 'びょう' }, { meta: undefined }] },
  ],
  [
    'the level is the first tag that names one',
    { tags: ['n6', 'jlpt-n2'] },
    { levelTag: 'jlpt-n2' },
  ],
])('%s', (_, card, shown) => {
  const content = wordCardContent({ word: '猫', reading: 'ねこ', meaning: '', ...card })
  expect(content).toMatchObject(shown)
})

it('sizes a word by its characters, not by their code units', () => {
  const size = (word: string) => headwordType(word, { compact: false }).fontSize
  expect(['𠮟る𠮟', 'たべもの', 'ありがとうござい'].map(size)).toEqual([48, 42, 32])
})
