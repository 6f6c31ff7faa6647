import { buildCourse } from './course/buildCourse.ts'
import { courseLibrary } from './course/courseLibrary.ts'
import './dictionaryEntry.ts'
import { loadContent } from './loadContent.ts'
import { simplifiedTexts } from './traditional.ts'

/** Every text that needs a row in the table of Traditional Chinese: found by reading everything. */
export function allSimplifiedTexts(): string[] {
  loadContent()
  buildCourse('zh-Hant', courseLibrary)
  return [...simplifiedTexts]
}
