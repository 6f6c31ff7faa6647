// The cards that lessons are written with. Where there are options, the right one comes first.
import type {
  AudioMaterial,
  CourseBlock,
  CourseOption,
  SentencePart,
  UtteranceBlock,
  VideoBlock,
  VideoMaterial,
} from '@/course/model/CourseCard'
import type { CardSource, CourseClip, Edition } from './CourseSource.ts'
import { type Copy, inLanguage, japanese, type Japanese, type Phrase } from './phrase.ts'

const TITLES = {
  word: ['New word', '新单词', '新單字'],
  sentence: ['New expression', '新表达', '新說法'],
  watch: ['Watch and listen', '看一看，听一听', '看一看，聽一聽'],
  flashcard: ['What was said?', '刚才说了什么？', '剛才說了什麼？'],
  meaning: ['What does it mean?', '这是什么意思？', '這是什麼意思？'],
  sound: ['How is it read?', '这个假名怎么读？', '這個假名怎麼唸？'],
  say: ['How do you say it?', '用日语怎么说？', '用日語怎麼說？'],
  listen: ['What do you hear?', '你听到了什么？', '你聽到了什麼？'],
  gap: ['Fill the gap', '选词填空', '選詞填空'],
  complete: ['Complete the sentence', '补全句子', '完成句子'],
  order: ['Say it in Japanese', '用日语说出来', '用日語說出來'],
  trace: ['Trace it', '描一描', '描一描'],
  strokes: [
    'Start each stroke at the dot.',
    '从圆点开始，一笔一笔地写。',
    '從圓點開始，一筆一筆地寫。',
  ],
} as const satisfies Record<string, Copy>

const FULL_STOP = /[。？！]$/

/** Introduces a word or an expression. `clip` is the sentence of a clip that shows it in use. */
export const teach =
  (
    taught: Phrase,
    { note, clip, title }: { note?: Copy; clip?: string; title?: Copy } = {},
  ): CardSource =>
  (edition) => {
    const { block, audio } = spoken(taught, edition)
    const video = clip === undefined ? undefined : shown(edition.clip(clip), 'sourceTarget')
    const { text, reading, meaning } = block
    const kind = taught.chunks.length > 1 || FULL_STOP.test(text) ? 'sentence' : 'word'
    return {
      title: inLanguage(title ?? TITLES[kind], edition.language),
      materials: [audio, ...(video ? [video.material] : [])],
      activity: {
        kind: 'teaching',
        purpose: 'vocabulary',
        completion: 'acknowledged',
        focus: { text, reading, meaning, audioMaterialId: audio.id },
        content: [...(video ? [video.block] : []), block, ...(note ? [said(note, edition)] : [])],
      },
    }
  }

/** Explains how something works, with at least one example. */
export const rule =
  (title: Copy, explanation: Copy, ...examples: [Phrase, ...Phrase[]]): CardSource =>
  (edition) => {
    const lines = examples.map((example, index) => spoken(example, edition, `speech-${index + 1}`))
    return {
      title: inLanguage(title, edition.language),
      materials: lines.map(({ audio }) => audio),
      activity: {
        kind: 'teaching',
        purpose: 'rule',
        completion: 'acknowledged',
        content: [said(explanation, edition), ...lines.map(({ block }) => block)],
      },
    }
  }

/** A clip with its subtitles, named by its sentence. */
export const watch =
  (sentence: string, note?: Copy): CardSource =>
  (edition) => {
    const { block, material } = shown(edition.clip(sentence), 'sourceTarget')
    return {
      title: inLanguage(TITLES.watch, edition.language),
      materials: [material],
      activity: {
        kind: 'teaching',
        purpose: 'usage',
        completion: 'acknowledged',
        content: [block, ...(note ? [said(note, edition)] : [])],
      },
    }
  }

/** A clip without subtitles. Its sentence stands on the back. */
export const flashcard =
  (sentence: string): CardSource =>
  (edition) => {
    const clip = edition.clip(sentence)
    const { block, material } = shown(clip, 'hidden')
    const meaning = inLanguage(clip.meaning, edition.language)
    return {
      title: inLanguage(TITLES.flashcard, edition.language),
      materials: [material],
      activity: {
        kind: 'flashcard',
        prompt: [block],
        answer: [{ ...written(clip), meaning }],
      },
    }
  }

/** Shows Japanese and offers meanings. */
export const meaningOf =
  (right: Phrase, ...wrong: Phrase[]): CardSource =>
  (edition) => {
    const { block, audio } = spoken(right, edition)
    return {
      title: inLanguage(TITLES.meaning, edition.language),
      materials: [audio],
      activity: {
        kind: 'choice',
        prompt: [{ ...block, meaning: undefined }],
        ...choice(
          [right, ...wrong].map(({ meaning }) => said(meaning, edition)),
          edition,
        ),
      },
    }
  }

/** Shows a kana and offers sounds. It is heard only after the answer. */
export const soundOf =
  (right: Phrase, ...wrong: Phrase[]): CardSource =>
  (edition) => {
    const { block, audio } = spoken(right, edition)
    const sounds = [right, ...wrong].map(({ meaning }) => said(meaning, edition))
    return {
      title: inLanguage(TITLES.sound, edition.language),
      materials: [audio],
      activity: {
        kind: 'choice',
        prompt: [written(right)],
        ...choice(sounds, edition),
        feedback: { explanation: [block] },
      },
    }
  }

/** Shows a meaning and offers Japanese. */
export const howToSay =
  (right: Phrase, ...wrong: Phrase[]): CardSource =>
  (edition) => {
    const { block, audio } = spoken(right, edition)
    return {
      title: inLanguage(TITLES.say, edition.language),
      materials: [audio],
      activity: {
        kind: 'choice',
        prompt: [said(right.meaning, edition)],
        ...choice([right, ...wrong].map(written), edition),
        feedback: { explanation: [block] },
      },
    }
  }

/** Plays Japanese and offers it in writing. */
export const listen =
  (right: Phrase, ...wrong: Phrase[]): CardSource =>
  (edition) => {
    const { block, audio } = spoken(right, edition)
    return {
      title: inLanguage(TITLES.listen, edition.language),
      materials: [audio],
      activity: {
        kind: 'choice',
        cuePolicy: 'listeningOnly',
        prompt: [{ kind: 'audio', materialId: audio.id }],
        ...choice([right, ...wrong].map(written), edition),
        feedback: { explanation: [block] },
      },
    }
  }

/** Leaves `right` out of the sentence, where it stands last: `gap(sentence, 'は', 'を', 'に')`. */
export const gap =
  (sentence: Phrase, right: string, ...wrong: string[]): CardSource =>
  (edition) => {
    const options = [right, ...wrong].map((option) => written(japanese(option)))
    return sentenceExercise(sentence, TITLES.gap, edition, {
      kind: 'gapSelect',
      sentence: withSlots(sentence, [right]),
      gaps: [{ id: slotId(0), ...choice(options, edition) }],
    })
  }

/** Leaves several words out, in the order of the sentence, and offers them among spare ones. */
export const complete =
  (sentence: Phrase, missing: string[], spare: string[] = []): CardSource =>
  (edition) => {
    const tokens = [...missing, ...spare].map((word, at) => ({
      id: tokenId(at),
      ...japanese(word),
    }))
    return sentenceExercise(sentence, TITLES.complete, edition, {
      kind: 'tapComplete',
      sentence: withSlots(sentence, missing),
      gaps: missing.map((_, at) => ({ id: slotId(at), correctTokenId: tokenId(at) })),
      tokens: edition.shuffle(tokens),
    })
  }

/** Offers the chunks of the sentence, at most five, in kana. Only their own order is accepted. */
export const order =
  (sentence: Phrase, spare: string[] = []): CardSource =>
  (edition) => {
    const chunks = sentence.chunks.map(({ reading }) => reading.replace(FULL_STOP, ''))
    const tokens = [...chunks, ...spare].map((text, at) => ({ id: tokenId(at), text }))
    return sentenceExercise(sentence, TITLES.order, edition, {
      kind: 'wordOrder',
      tokens: edition.shuffle(tokens),
      acceptedOrders: ordersReading(chunks, tokens),
      prefix: '',
      suffix: FULL_STOP.exec(sentence.text)?.[0] ?? '',
    })
  }

/** Lets the learner write one kana along its strokes. */
export const trace =
  (kana: Phrase): CardSource =>
  (edition) => {
    const { block, audio } = spoken(kana, edition)
    return {
      title: inLanguage(TITLES.trace, edition.language),
      materials: [audio],
      activity: {
        kind: 'write',
        prompt: [block, said(TITLES.strokes, edition)],
        tracingId: kana.text,
        target: kana.text,
        assessment: 'guidedPath',
        completion: 'correct',
        cuePolicy: 'open',
      },
    }
  }

/** The card under another question. */
export const titled =
  (title: Copy, card: CardSource): CardSource =>
  (edition) => ({ ...card(edition), title: inLanguage(title, edition.language) })

/** Its meaning is the question, and the whole sentence is heard after the answer. */
function sentenceExercise<const Activity>(
  sentence: Phrase,
  title: Copy,
  edition: Edition,
  activity: Activity,
) {
  const { block, audio } = spoken(sentence, edition)
  return {
    title: inLanguage(title, edition.language),
    materials: [audio],
    activity: {
      ...activity,
      prompt: [said(sentence.meaning, edition)],
      feedback: { explanation: [block] },
    },
  }
}

/** Takes the words out from the end on, so that a particle isn't found inside an earlier word. */
function withSlots(sentence: Phrase, words: readonly string[]): SentencePart[] {
  const withoutReadings = (text: string) =>
    text.replace(/\[.*?\]/g, ({ length }) => '_'.repeat(length))
  const part = (piece: string): SentencePart[] => {
    const { text, ruby } = japanese(piece)
    return text ? [{ text, ruby }] : []
  }
  const parts: SentencePart[] = []
  let rest = sentence.written.replaceAll(' ', '')
  for (const [index, spaced] of [...words.entries()].reverse()) {
    const word = spaced.replaceAll(' ', '')
    const at = withoutReadings(rest).lastIndexOf(withoutReadings(word))
    if (at < 0) throw new Error(`${word} is not in ${sentence.written}`)
    parts.unshift({ slotId: slotId(index) }, ...part(rest.slice(at + word.length)))
    rest = rest.slice(0, at)
  }
  return [...part(rest), ...parts]
}

/** Every way to lay these texts with the tokens: two that read the same may change places. */
function ordersReading(
  [first, ...rest]: readonly string[],
  tokens: readonly { id: string; text: string }[],
): string[][] {
  if (first === undefined) return [[]]
  return tokens
    .filter(({ text }) => text === first)
    .flatMap((token) => {
      const others = tokens.filter((other) => other !== token)
      return ordersReading(rest, others).map((ids) => [token.id, ...ids])
    })
}

function choice(blocks: readonly CourseBlock[], edition: Edition) {
  const options = blocks.map((block, at): CourseOption => ({
    id: `option-${at + 1}`,
    content: [block],
  }))
  return { options: edition.shuffle(options), correctOptionId: 'option-1' }
}

function spoken(line: Phrase, edition: Edition, id = 'speech') {
  const { text, reading } = line
  const audio: AudioMaterial = { kind: 'audio', id, text, reading, language: 'ja-JP' }
  const block: UtteranceBlock = {
    ...written(line),
    meaning: inLanguage(line.meaning, edition.language),
    audioMaterialId: id,
    identityId: edition.identityId(line),
  }
  return { block, audio }
}

function shown({ clipId, digest, startMs, endMs, text }: CourseClip, mode: string) {
  const id = 'video'
  const material: VideoMaterial = {
    kind: 'video',
    id,
    clipId,
    digest,
    startMs,
    endMs,
    fallbackText: text,
  }
  const block: VideoBlock = {
    kind: 'video',
    materialIds: [id],
    display: 'video',
    captions: { mode },
  }
  return { block, material }
}

const written = ({ text, reading, ruby }: Japanese): UtteranceBlock => ({
  kind: 'utterance',
  text,
  reading,
  ruby,
})
const said = (copy: Copy, { language }: Edition): CourseBlock => ({
  kind: 'text',
  text: inLanguage(copy, language),
})
const slotId = (index: number) => `gap-${index + 1}`
const tokenId = (index: number) => `token-${index + 1}`
