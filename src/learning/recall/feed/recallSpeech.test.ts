import { beforeEach, expect, it, vi } from 'vitest'
import { sampleItem } from '@/feed/recall/sampleItem.fixture'
import { prepareLazyPronunciations } from '@/media/speech/lazyPronunciations'
import { preloadSpeech } from '@/media/speech/speechSource'
import { startSpeechWarmUp } from './recallSpeech'

vi.mock('@/media/speech/lazyPronunciations', () => ({ prepareLazyPronunciations: vi.fn() }))
vi.mock('@/media/speech/speechSource', () => ({ preloadSpeech: vi.fn() }))

beforeEach(() => {
  vi.mocked(prepareLazyPronunciations).mockReset().mockResolvedValue()
  vi.mocked(preloadSpeech).mockReset().mockRejectedValue(new Error('No recording.'))
})

function questionsOn(words: string) {
  const { task, card } = sampleItem()
  return [...words].map((word) => ({
    task,
    card: { ...card, identity: { ...card.identity, identityId: word, writtenForm: word } },
  }))
}

const preloaded = () => vi.mocked(preloadSpeech).mock.calls.map(([{ text }]) => text)
const nextTurn = () => new Promise((resolve) => setTimeout(resolve))

it('prepares each word of six questions once, and fetches three though they fail', async () => {
  startSpeechWarmUp(questionsOn('猫猫犬水本山川'))
  await nextTurn()
  const [prepared] = vi.mocked(prepareLazyPronunciations).mock.lastCall!
  expect(prepared.map(({ text }) => text)).toEqual([...'猫犬水本山'])
  expect(preloaded()).toEqual([...'猫犬水'])
})

it('fetches no further word once it is stopped', async () => {
  const stop = startSpeechWarmUp(questionsOn('猫犬水'))
  vi.mocked(preloadSpeech).mockImplementationOnce(async () => stop())
  await nextTurn()
  expect(preloaded()).toEqual(['猫'])
})
