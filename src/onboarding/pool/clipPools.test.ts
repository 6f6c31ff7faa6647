/*
 * Checks the built phrases against the source lines of their takes, then the subtitles made from
 * them, and last which takes each screen receives. The tables run over the pools themselves, so a
 * phrase added to a tier is tested without further work.
 */
import { describe, expect, it } from 'vitest'
import { takeSources } from '../../../local-services/content/takeSources'
import { japaneseSubtitleChunks } from '@/playback/subtitles/japaneseSubtitleChunks'
import { buildSubtitleTranscript } from './buildSubtitleTranscript'
import { LAUNCH_SHOWCASE_PHRASES, ONBOARDING_POOL_BY_TIER } from './clipPools'
import { getLiveTrialFocusTakes, getLiveTrialIntroTake, selectBlueprintTakeForCard } from './takes'

/**
 * Values come in the order of declaration, so `pools[0]` is T1_intro and `entries[0]` is T1_P1.
 */
const pools = Object.values(ONBOARDING_POOL_BY_TIER)
const entries = pools.flat()
/**
 * Reads the last character of each id: ids that end in A, C and B give 'ACB'.
 */
const letters = (takes: readonly { id: string }[]) => takes.map(({ id }) => id.at(-1)).join('')

describe('the phrases', () => {
  it.each(entries)('$id is written as its takes say it', (entry) => {
    const text = entry.sentenceBefore + entry.targetWord + entry.sentenceAfter
    const reading = entry.spans.map((span) => span.reading ?? span.base).join('')
    // A prefix is enough while positions have one digit; T1_P1 would also match a T1_P10.
    const said = takeSources().filter(({ id }) => id.startsWith(entry.id))

    // An empty slot adds no expected row, so a source line for it fails here, as does a different
    // order.
    expect(said.map(({ id, line }) => [id, line.text, line.reading])).toEqual(
      entry.takes.flatMap((take) => (take ? [[take.id, text, reading]] : [])),
    )
    // Punctuation counts as a token: おはよう、いい天気だね。 already has seven.
    expect(entry.tokens.length).toBeLessThanOrEqual(7)
    expect(entry.sentenceAfter).toMatch(/[。？！]$/)
  })

  it.each(entries)('$id gives a subtitle with one word to learn', (entry) => {
    const chunks = japaneseSubtitleChunks(buildSubtitleTranscript(entry, 'en'))
    const learned = chunks
      ?.flatMap(({ words }) => words.flatMap(({ tokens }) => tokens))
      .flatMap(({ learningWords }) => learningWords)

    // The array has to match in length too, so a second word to learn fails, and so does a phrase
    // without chunks.
    expect(learned).toMatchObject([{ identityId: entry.identityId, surface: entry.targetWord }])
  })

  it('counts offsets in UTF-16 units, and takes a word without a part of speech for a noun', () => {
    // 𠮷 is one character but two UTF-16 units, so the next token starts at 2. Neither token has a
    // `pos`.
    const tokens = [
      { literal: '𠮷', reading: 'よし' },
      { literal: 'だ', isTarget: true },
    ]
    const transcript = buildSubtitleTranscript({ ...entries[0]!, tokens }, 'zh')

    expect(transcript).toMatchObject({
      supportLanguage: 'zh-CN',
      supportTranslation: entries[0]!.meaningZh,
      tokens: [
        { identityId: 'idn_ctx_T1_P1_0', endUtf16: 2, ruby: [{ base: '𠮷', reading: 'よし' }] },
        { tokenId: 'tok_T1_P1_1', startUtf16: 2, endUtf16: 3, ruby: undefined },
      ],
    })
    expect(transcript.japaneseAnalysis?.paragraphs[0]?.chunks[0]?.words[0]?.pos).toBe('名詞')
  })
})

describe('the takes', () => {
  it.each(pools.map((pool) => ({ pool, tier: pool[0]!.tier })))(
    'of $tier serve the try-out and the deck',
    ({ pool }) => {
      expect(letters([getLiveTrialIntroTake(pool[0]!), ...getLiveTrialFocusTakes(pool[1]!)])).toBe(
        'AACB',
      )
      // One take for each of the five phrases, in pool order.
      expect(letters(pool.map(selectBlueprintTakeForCard))).toBe('ACBCA')
    },
  )

  it('stand on the launch screen in an order of their own', () => {
    expect(LAUNCH_SHOWCASE_PHRASES.map(({ id, takes }) => `${id} ${letters(takes)}`)).toEqual([
      'T3_P1 ACB',
      'T2_P2 CAB',
      'T2_P5 ACB',
    ])
  })

  it('name the first slot that is missing', () => {
    // T1_P3 has nothing in its first slot.
    expect(() => getLiveTrialFocusTakes(pools[0]![2]!)).toThrow(
      'Missing onboarding clip take T1_P3[0]',
    )
  })
})
