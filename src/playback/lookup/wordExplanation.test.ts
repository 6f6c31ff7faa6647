import { expect, it } from 'vitest'
import { entryWith, sense } from '@/dictionary/detail/sampleEntry.fixture'
import { setInterfaceLanguage } from '@/i18n/translator'
import { shortTranscript } from '@/playback/subtitles/sampleTranscripts.fixture'
import { wordSelection, type SubtitleSelection } from '@/playback/subtitles/subtitleSelection'
import { lookupPlacement, lookupRoom } from './lookupPlacement'
import { wordExplanation } from './wordExplanation'

setInterfaceLanguage('zh-CN')
const ate = shortTranscript.tokens[1]!
const entries = [
  entryWith(sense('吃; 食用'), sense('生活')),
  { ...entryWith(sense('别的')), identityId: 'other' },
]
const result = {
  query: '',
  targetLanguage: 'ja',
  supportLanguage: 'zh-CN',
  canSaveVocabulary: true,
  entries,
}

const explain = (more: Partial<SubtitleSelection>, accent?: string) =>
  wordExplanation(
    {
      status: 'ready',
      error: null,
      selection: { ...wordSelection(ate, ''), ...more },
      items: [{ word: ate, result }],
    },
    accent,
  )

it.each([
  { line: 'たべた · 音调 ② · 动词 · 原形 食べる', selection: { pos: '動詞', baseForm: '食べる' } },
  {
    line: '音调 ① · 代词',
    selection: { reading: ' 食べた', baseForm: '食べた', pos: '代名詞' },
    accent: '12',
  },
  { line: 'たべた', selection: { pos: 'その他' }, accent: ' ' },
  { line: 'たべた · 音调 平板', selection: {}, accent: '平板' },
  { line: 'たべた · 音调 0', selection: {}, accent: '音调 0' },
  { line: 'たべた · tabeta', selection: { romanization: 'tabeta' }, accent: ' ' },
])('says "$line" under the word', ({ line, selection, accent }) => {
  const { metaLine, baseForm } = explain(selection, accent)
  expect(`${metaLine} ${baseForm}`.trim()).toBe(line)
})

it("takes the sentence's explanation, else the first sense of the word's own entry", () => {
  const explanation = { text: '吃了', source: 'editor', supportLanguage: 'zh-CN' }
  expect([explain({ explanation }).text, explain({}).text]).toEqual(['吃了', '吃；食用'])
})

it.each([
  { y: 520, room: ['flex-start', 630, 40], why: 'under a subtitle down to 52 % of the window' },
  { y: 521, room: ['flex-end', 34, 489], why: 'over a lower one' },
  { y: 990, room: ['flex-end', 34, 40], why: 'clear of the edge, whatever the subtitle' },
  { y: null, room: ['flex-end', 34, 40], why: 'at the bottom without one' },
])('places the card $why', ({ y, room }) => {
  const placement = lookupPlacement(y === null ? null : { x: 0, y, width: 300, height: 100 }, 1000)
  expect(Object.values(lookupRoom(placement, { top: 24, bottom: 34 }))).toEqual(room)
})
