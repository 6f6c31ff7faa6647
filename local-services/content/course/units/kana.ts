import { toKatakana } from 'wanakana'
import { howToSay, listen, meaningOf, order, soundOf, teach, titled, trace } from '../cards.ts'
import type { CardSource, LessonSource, UnitSource } from '../CourseSource.ts'
import { KANA_ROW_GROUPS, type KanaRow } from '../kanaRows.ts'
import { type Copy, phrase, type Phrase } from '../phrase.ts'

type Script = 'hiragana' | 'katakana'

const NEW_KANA: Copy = ['New kana', '新假名', '新假名']
const WHICH_KANA: Copy = ['Which kana is it?', '是哪个假名？', '是哪個假名？']
const SPELL: Copy = ['Spell the word', '拼出这个词', '拼出這個詞']
const REVIEW_LENGTH = 12

/** What surprises a learner about a kana, by its hiragana. */
const NOTES: Readonly<Record<string, Copy>> = {
  し: ['“shi”, not “si”.', '写作 shi，发音接近“西”。', '寫作 shi，發音接近「西」。'],
  ち: ['“chi”, not “ti”.', '写作 chi，发音接近“七”。', '寫作 chi，發音接近「七」。'],
  つ: ['Like the end of “cats”, with a “u”.', '读 tsu，不读 tu。', '唸 tsu，不唸 tu。'],
  ふ: [
    'Blow softly between your lips.',
    '双唇轻轻送气，牙齿不碰嘴唇。',
    '雙唇輕輕送氣，牙齒不碰嘴唇。',
  ],
  ら: [
    'Tap the tongue once, between “r” and “l”.',
    '舌尖轻弹一下，介于 r 和 l 之间。',
    '舌尖輕彈一下，介於 r 和 l 之間。',
  ],
  を: [
    'It sounds like “o”, and is used only as a particle.',
    '发音与 o 相同，只用作助词。',
    '發音與 o 相同，只用作助詞。',
  ],
  ん: ['It takes a beat of its own.', '它自己单独占一拍。', '它自己單獨佔一拍。'],
  が: [
    'Two small strokes make a sound voiced: k becomes g.',
    '加上两点就成了浊音：k 变成 g。',
    '加上兩點就成了濁音：k 變成 g。',
  ],
  ぢ: [
    'It is rare, and sounds like the “ji” you know.',
    '很少用，发音与学过的 ji 相同。',
    '很少用，發音與學過的 ji 相同。',
  ],
  づ: [
    'It is rare, and sounds like the “zu” you know.',
    '很少用，发音与学过的 zu 相同。',
    '很少用，發音與學過的 zu 相同。',
  ],
  ぱ: ['A small circle turns h into p.', '加上小圆圈，h 就变成 p。', '加上小圓圈，h 就變成 p。'],
}

export const hiragana = kanaUnit('hiragana', ['Hiragana', '平假名', '平假名'])
export const katakana = kanaUnit('katakana', ['Katakana', '片假名', '片假名'])

function kanaUnit(script: Script, title: Copy): UnitSource {
  const id = `mivelo:alphabet:${script}`
  const lessons = KANA_ROW_GROUPS.flatMap((group, index) => {
    const learned = KANA_ROW_GROUPS.slice(0, index + 1).flat()
    const review = reviewLesson(script, { unitId: id, stage: index + 1, learned, group })
    return [...group.map((row) => rowLesson(script, row)), review]
  })
  return { id, title, lessons }
}

/** Each kana is met, written and asked for, before the row's words put them together. */
function rowLesson(script: Script, row: KanaRow): LessonSource {
  const letters = lettersOf(script, row)
  const [firstWord, secondWord] = row.words[script]
  const name = letters[0]!.text
  const meet = (letter: Phrase, index: number): CardSource[] => [
    teach(letter, { title: NEW_KANA, note: NOTES[row.hiragana[index]!] }),
    trace(letter),
    ...(index % 2 === 1 ? [listen(letters[index - 1]!, letter)] : []),
  ]
  return {
    key: `row:${row.row}`,
    shortTitle: name,
    title: [`The ${name} row`, `${name}行`, `${name}行`],
    example: letters.map(({ text }) => text).join(' '),
    artworkId: `${script}-row-${row.row}`,
    alphabet: { script, row: row.row, characters: letters.map(({ text }) => text) },
    cards: [
      ...letters.flatMap(meet),
      soundOf(...question(letters, letters.length - 1)),
      titled(WHICH_KANA, howToSay(...question(letters, 1))),
      teach(firstWord),
      teach(secondWord),
      spell(firstWord, letters),
      meaningOf(secondWord, firstWord),
    ],
  }
}

type Review = { unitId: string; stage: number; learned: KanaRow[]; group: readonly KanaRow[] }

/** Asks across all that was learned so far, and spells the words of the newest rows. */
function reviewLesson(script: Script, { unitId, stage, learned, group }: Review): LessonSource {
  const letters = learned.flatMap((row) => lettersOf(script, row))
  const ask = [
    (asked: Question) => listen(...asked),
    (asked: Question) => soundOf(...asked),
    (asked: Question) => titled(WHICH_KANA, howToSay(...asked)),
  ]
  const questions = Array.from({ length: REVIEW_LENGTH }, (_, index) => {
    const at = Math.floor(((index + 0.5) * letters.length) / REVIEW_LENGTH)
    return ask[index % ask.length]!(question(letters, at))
  })
  return {
    key: `review:${stage}`,
    kind: 'review',
    title: [`Review ${stage}`, `复习 ${stage}`, `複習 ${stage}`],
    example: `${letters[0]!.text} – ${letters.at(-1)!.text}`,
    alphabet: {
      script,
      reviewStage: String(stage),
      reviewNodeIds: learned.map(({ row }) => `${unitId}:row:${row}`),
      characters: letters.map(({ text }) => text),
    },
    cards: [...questions, ...group.map((row) => spell(row.words[script][1], letters))],
  }
}

/** The right letter, then up to three that follow it and sound different. */
type Question = [right: Phrase, ...wrong: Phrase[]]

function question(letters: readonly Phrase[], at: number): Question {
  const right = letters[at]!
  const heard = ({ meaning }: Phrase) => meaning[0].replace('wo', 'o')
  const others = [...letters.slice(at + 1), ...letters.slice(0, at)]
  return [right, ...others.filter((other) => heard(other) !== heard(right)).slice(0, 3)]
}

function spell(word: Phrase, letters: readonly Phrase[]): CardSource {
  const spare = letters.filter(({ text }) => !word.text.includes(text)).slice(-2)
  const spelled = phrase([...word.text].join(' '), word.meaning)
  return titled(
    SPELL,
    order(
      spelled,
      spare.map(({ text }) => text),
    ),
  )
}

/** The meaning of a kana is its sound. */
function lettersOf(script: Script, { hiragana, sounds }: KanaRow): Phrase[] {
  const written = script === 'hiragana' ? hiragana : toKatakana(hiragana)
  return sounds.split(' ').map((sound, index) => phrase(written[index]!, [sound, sound, sound]))
}
