import { dictionaryQuery } from '../../../src/dictionary/text/dictionarySearch.ts'
import type { Language } from '../../content/Content.ts'
import type { Dictionary, Hit } from './dictionary.ts'

const LONGEST_FORM = 10
const LONGEST_TEXT = 200
const JAPANESE_OR_OTHER = /([\p{sc=Han}\p{sc=Hira}\p{sc=Kana}ー]+)|[\p{sc=Latin}']{3,}/gu

/** The dictionary's words in a longer text: Japanese ones by their forms, others by their meanings. */
export function wordsInText(dictionary: Dictionary, text: string, language: Language): Hit[] {
  const byMeaning = (word: string) =>
    dictionary.search(dictionaryQuery(word), language).find(({ kind }) => kind === 'meaning')

  // Japanese sets no blanks, so the longest form that the dictionary knows is taken each time.
  function* byForm(run: string): Generator<Hit> {
    for (let start = 0; start < run.length;) {
      let length = Math.min(LONGEST_FORM, run.length - start)
      for (; length > 0; length -= 1) {
        const [hit] = dictionary.lookUp(dictionaryQuery(run.slice(start, start + length)), language)
        if (!hit) continue
        yield hit
        break
      }
      start += Math.max(1, length)
    }
  }

  const runs = [...text.slice(0, LONGEST_TEXT).matchAll(JAPANESE_OR_OTHER)]
  return runs.flatMap(([run, japanese]) => (japanese ? [...byForm(run)] : (byMeaning(run) ?? [])))
}
