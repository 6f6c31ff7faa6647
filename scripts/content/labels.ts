// The synthesiser's labels: one line for each phoneme, with its times and all that surrounds it.
import type { BuiltClip } from '../../local-services/content/built.ts'

export type Label = { startMs: number; endMs: number; phoneme: string; context: string }

const UNITS_PER_MS = 10_000
const LONE_VOWEL_MS = 280

const isSilent = ({ phoneme }: Label) => phoneme === 'sil' || phoneme === 'pau'
const endsMora = ({ phoneme }: Label) => /^([aiueoAIUEON]|cl)$/.test(phoneme)

export function labelsOf(text: string): Label[] {
  return [...text.matchAll(/^(\d+) (\d+) (\S+?-(\w+)\+\S+)$/gm)].map(
    ([, start, end, context = '', phoneme = '']) => ({
      startMs: Number(start) / UNITS_PER_MS,
      endMs: Number(end) / UNITS_PER_MS,
      phoneme,
      context,
    }),
  )
}

export const labelText = (labels: readonly Label[]) =>
  labels
    .map(
      (label) => `${label.startMs * UNITS_PER_MS} ${label.endMs * UNITS_PER_MS} ${label.context}\n`,
    )
    .join('')

export function moraTimes(labels: readonly Label[]): BuiltClip['moras'] {
  const moras: BuiltClip['moras'] = []
  let start: number | undefined
  for (const label of labels.filter((each) => !isSilent(each))) {
    start ??= label.startMs
    if (!endsMora(label)) continue
    moras.push([start, label.endMs])
    start = undefined
  }
  return moras
}

/** The word as one phrase with our dictionary's accent, whatever the synthesiser took it for. */
export function withAccent(labels: readonly Label[], accent: number): Label[] {
  const count = labels.filter(endsMora).length
  // A word whose pitch never falls is labelled like one that falls after its end.
  const fall = accent || count
  const phrase = `${count}_${fall}`
  let mora = 1
  return labels.map((label, at) => {
    const fields: Record<string, string> = { K: `1+1-${count}` }
    if (at === 0) Object.assign(fields, { G: `${phrase}%0_xx_xx`, J: `1_${count}` })
    else if (isSilent(label)) Object.assign(fields, { E: `${phrase}!0_xx-xx`, H: `1_${count}` })
    else {
      Object.assign(fields, {
        A: `${mora - fall}+${mora}+${count - mora + 1}`,
        E: 'xx_xx!xx_xx-xx',
        F: `${phrase}#0_xx@1_1|1_${count}`,
        G: 'xx_xx%xx_xx_xx',
        I: `1-${count}@1+1&1-1|1+${count}`,
      })
    }
    if (endsMora(label)) mora += 1
    const context = label.context.replace(/\/([A-K]):[^/]+/g, (field, name: string) =>
      fields[name] ? `/${name}:${fields[name]}` : field,
    )
    return { ...label, context }
  })
}

/** A kana alone would be over before it is heard: its vowel is held, and never whispered. */
export function held(labels: readonly Label[]): Label[] {
  let now = 0
  return labels.map((label) => {
    const startMs = now
    now += endsMora(label) ? LONE_VOWEL_MS : label.endMs - label.startMs
    const context = label.context.replace(/^[^/]+/, (phonemes) =>
      phonemes.replace(/[AIUEO]/g, (vowel) => vowel.toLowerCase()),
    )
    return { ...label, startMs, endMs: now, context }
  })
}
