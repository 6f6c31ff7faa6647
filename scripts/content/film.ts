import type { BuiltClip } from '../../local-services/content/built.ts'
import type { Script } from '../../local-services/content/clipSources.ts'
import { morasOf } from '../../local-services/content/language/moras.ts'
import type { LineWord } from '../../local-services/content/language/readLine.ts'
import { FRAME_MS } from './encode.ts'
import type { Film } from './encode.ts'
import { createCanvas } from './scene/canvas.ts'
import type { Pen } from './scene/canvas.ts'
import { isPortrait, shotsOf } from './scene/directions.ts'
import type { Shot } from './scene/directions.ts'
import { loadShot, PIXELS_PER_UNIT } from './scene/shot.ts'
import { FLOOR_Y } from './scene/subjects.ts'
import { joined, SAMPLES_PER_MS, speakSentence } from './speech.ts'
import type { Speech } from './speech.ts'
import type { Voice } from './tools.ts'

/** The part of the scene that each format shows. The application crops both: see the places. */
const VIEWS = {
  landscape: { x: 0, y: 0, width: 576, height: 544, zoom: 1 },
  // For windows from square to wide, which all show its middle.
  take: { x: 0, y: 56, width: 576, height: 464, zoom: 0.94 },
  portrait: { x: 72, y: -60, width: 432, height: 864, zoom: 0.78 },
}
const PAUSES = { before: 300, between: 380, after: 520 }
/** As long as the onboarding's cards say. */
const TAKE_MS = 4000
const HAPPY = new Set(['cheer', 'love', 'wave', 'sing', 'ride', 'wear'])

/** Speaks the line, and stages its scene to the voice. */
export async function filmOf(script: Script, { asTake = false } = {}): Promise<Film & Speech> {
  const shots = shotsOf(script)
  const sentences = script.line.sentences.map((chunks) => chunks.flat())
  const speeches: Speech[] = []
  for (const [at, words] of sentences.entries()) {
    speeches.push(await speakSentence(words, voiceOf(shots[at] ?? shots[0]!)))
  }
  const shortMs = (asTake ? TAKE_MS : 0) - joined(speeches, PAUSES).samples.length / SAMPLES_PER_MS
  const speech = joined(speeches, { ...PAUSES, after: PAUSES.after + Math.max(0, shortMs) })
  const frames = Math.floor(speech.samples.length / SAMPLES_PER_MS / FRAME_MS)

  const starts = startsOf(sentences.flat(), speech.moras)
  const cuts = shots.map((_, at) => (at ? starts.get(sentences[at]![0]!)! - 0.25 : 0))
  const view = asTake ? VIEWS.take : VIEWS[isPortrait(script) ? 'portrait' : 'landscape']
  // Half of the scenes are mirrored, and in a dialogue each fox keeps its side.
  const side = script.line.text.length % 2 ? 1 : -1
  const draws = await Promise.all(
    shots.map((shot, at) => {
      const cut = cuts[at]!
      const cuesOf = (word?: string) =>
        [...starts].flatMap(([{ lexeme }, start]) =>
          word && lexeme?.word === word ? start - cut : [],
        )
      return loadShot({
        ...shot,
        subjects: shot.subjects.map((subject) => ({ ...subject, cues: cuesOf(subject.word) })),
        seconds: (cuts[at + 1] ?? (frames * FRAME_MS) / 1000) - cut,
        facing: shot.speaker === 'hero' ? side : -side,
        zoom: view.zoom,
        speaking: (time) => isMouthOpen(speech.moras, (time + cut) * 1000),
      })
    }),
  )

  const [width, height] = [view.width * PIXELS_PER_UNIT, view.height * PIXELS_PER_UNIT]
  const canvas = createCanvas(width, height)
  const pen = canvas.getContext('2d')!
  pen.imageSmoothingQuality = 'medium'
  pen.scale(PIXELS_PER_UNIT, PIXELS_PER_UNIT)
  pen.translate(-view.x, -view.y)
  const pixels = (frame: number) => {
    const time = (frame * FRAME_MS) / 1000
    const at = cuts.findLastIndex((cut) => cut <= time)
    pen.clearRect(view.x, view.y, view.width, view.height)
    draws[at]!(pen, time - cuts[at]!)
    if (view === VIEWS.portrait) shadeForWriting(pen)
    return Buffer.from(canvas.data())
  }
  return { ...speech, width, height, frames, pixels }
}

/** The application writes in white on a portrait clip: the word at the top, its actions below it. */
function shadeForWriting(pen: Pen): void {
  const { x, y, width, height } = VIEWS.portrait
  const shade = pen.createLinearGradient(0, y, 0, FLOOR_Y)
  shade.addColorStop(0, '#1c2550a0')
  shade.addColorStop(0.25, '#1c255080')
  shade.addColorStop(0.55, '#1c255028')
  shade.addColorStop(1, '#1c255000')
  pen.fillStyle = shade
  pen.fillRect(x, y, width, height)
}

function voiceOf({ speaker, act }: Shot): Voice {
  if (speaker === 'friend') return 'male'
  return HAPPY.has(act) ? 'happy' : 'female'
}

/** The second at which each word begins. */
function startsOf(words: readonly LineWord[], moras: BuiltClip['moras']): Map<LineWord, number> {
  let spoken = 0
  return new Map(
    words.map((word) => {
      const start = (moras[spoken]?.[0] ?? 0) / 1000
      spoken += morasOf(word.reading).length
      return [word, start]
    }),
  )
}

/** Open for every other mora: any faster and it only flickers. */
const isMouthOpen = (moras: BuiltClip['moras'], ms: number) =>
  moras.some(([start, end], at) => at % 2 === 0 && ms >= start && ms < end + 20)
