/*
 * Cuts text blocks at punctuation and sorts the pieces into prompt and explanation, while other
 * blocks stay in the prompt. A piece explains only if it contains kana, doesn't read as an
 * instruction or question, and states a distance rule or defines something Japanese.
 */
import type { CourseBlock } from './CourseCard'

/**
 * Commas cut too, and the marks after a piece stay with it: 靠近听话人时用それ，选出答案 gives two pieces, the
 * first ending in its comma.
 */
const SENTENCE = /[^。！？!?；;，\n]+[。！？!?；;，\n]*/g
const KANA = /[\u3041-\u3096\u30a1-\u30fa]/
const INSTRUCTION =
  /^(?:请|选择|选出|判断|补全|填入|用日语|用假名|听|根据|如果|假如|已知)|\?|什么|哪个|哪种|谁|怎么|多少/
const DISTANCE_RULE = /^(?:靠近|离双方|远离).*用(?:これ|それ|あれ)/s
/**
 * The final dot asks for something after the verb, so ほん是 defines nothing.
 */
const DEFINITION = /^(.*?)(?:表示|意思是|意思为|读作|读音是|读音为|发音是|发音为|对应|相当于|是)./s

/**
 * Parts a question from what explains the very rule it asks for: 「これ」表示近处的东西. An author who
 * writes that gives the answer away.
 */
export function assessmentPrompt(blocks: readonly CourseBlock[]): {
  prompt: CourseBlock[]
  explanation: CourseBlock[]
} {
  const prompt: CourseBlock[] = []
  const explanation: CourseBlock[] = []
  for (const block of blocks) {
    if (block.kind !== 'text') {
      prompt.push(block)
      continue
    }
    const sentences = block.text.match(SENTENCE) ?? []
    const explaining = sentences.filter(isExplanation)
    const asking = sentences.filter((sentence) => !explaining.includes(sentence))
    if (explaining.length > 0) explanation.push({ ...block, text: explaining.join('').trim() })
    if (asking.length > 0) prompt.push({ ...block, text: asking.join('').trim() })
  }
  return { prompt, explanation }
}

function isExplanation(text: string): boolean {
  // NFKC turns the full-width ？ into ?, the form that INSTRUCTION looks for.
  const sentence = text.normalize('NFKC').trim()
  if (!KANA.test(sentence) || INSTRUCTION.test(sentence)) return false
  return DISTANCE_RULE.test(sentence) || definesJapanese(sentence)
}

function definesJapanese(sentence: string): boolean {
  const subject = DEFINITION.exec(sentence)?.[1]
    ?.trim()
    .replace(/^[「『“"]/, '')
    .replace(/[」』”"]$/, '')
  // 「これ」 has lost its outer quotes by now. Quotes that are left inside, or 已经, mean that the text
  // before the verb is more than the word being defined.
  return subject !== undefined && KANA.test(subject) && !/已经|[「」『』“"]/.test(subject)
}
