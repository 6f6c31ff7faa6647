import { publicId } from '../../api/ids.ts'
import { loadContent } from '../loadContent.ts'
import type { CourseLibrary } from './CourseSource.ts'

export const courseLibrary: CourseLibrary = {
  clip(sentence) {
    const clip = loadContent().clips.find(({ text }) => text === sentence)
    if (!clip) throw new Error(`No clip says ${sentence}`)
    const { id, text, reading, translation, media, sentences } = clip
    return {
      clipId: publicId('clp_', id),
      digest: media.digest,
      startMs: 0,
      endMs: media.durationMs,
      text,
      reading,
      ruby: sentences.flat(2).flatMap(({ ruby }) => ruby),
      meaning: [translation.en, translation['zh-CN'], translation['zh-Hant']],
    }
  },

  identityId({ text, reading }) {
    // A kana that is taught as a letter is not the particle that is written the same.
    if (text === reading && text.length === 1) return undefined
    const word = loadContent().words.find(
      (each) => each.reading === reading && [each.word, ...each.spellings].includes(text),
    )
    return word && publicId('idn_', word.id)
  },
}
