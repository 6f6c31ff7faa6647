// Holds the three tables of interface texts together, and the code to the tables:
// `node scripts/check-texts.ts` prints what is wrong and fails.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { en } from '../src/i18n/texts/en.ts'
import { zhCN } from '../src/i18n/texts/zhCN.ts'
import { zhHant } from '../src/i18n/texts/zhHant.ts'

type Table = Readonly<Record<string, string>>

/** Which argument of these functions is a source text. */
const TEXT_ARGUMENT: Record<string, number> = {
  t: 0,
  LocalizedError: 0,
  errorMessage: 1,
  optionalErrorMessage: 1,
  authenticationErrorMessage: 1,
}

/** A text that translates itself. Its source text has to be its first property. */
const LOCALIZED_TEXT = /<LocalizedText\s+message="([^"]*)"/g

export function tableProblems(source: Table, name: string, table: Table): string[] {
  const problems = Object.keys(source)
    .filter((key) => !Object.hasOwn(table, key))
    .map((key) => `${name} lacks "${key}"`)
  for (const [key, text] of Object.entries(table)) {
    const sourceKey = Object.hasOwn(source, key) ? key : key.replace(/_one$/, '')
    if (!Object.hasOwn(source, sourceKey))
      problems.push(`${name} has "${key}", which no other table has`)
    else if (placeholders(text) !== placeholders(sourceKey))
      problems.push(`${name} has other placeholders than its key: "${key}"`)
  }
  return problems
}

/** The source texts written out in calls that show them, also inside a choice between two. */
export function textsInCode(code: string): string[] {
  const found = [...code.matchAll(LOCALIZED_TEXT)].map(([, text]) => text!)
  for (const call of code.matchAll(/(?<![\w$.])([A-Za-z]+)\(/g)) {
    const wanted = Object.hasOwn(TEXT_ARGUMENT, call[1]!) ? TEXT_ARGUMENT[call[1]!] : undefined
    if (wanted === undefined) continue
    const argument = argumentsOf(code, call.index + call[0].length)[wanted]
    if (!argument) continue
    const alone = argument.literals.length === 1 && argument.code === ''
    found.push(
      ...argument.literals.filter((text) => alone || /[\u3000-\u9fff\uff00-\uffef]/.test(text)),
    )
  }
  return found
}

/** Chinese that stands in a drawing as it is, and so would show in every language. */
export function textsPastTranslator(drawing: string): string[] {
  const written = /(?:="|>)([^"'`<>{}=]*[\u4e00-\u9fff][^"'`<>{}=]*)["<]/g
  return [...drawing.replace(LOCALIZED_TEXT, '').matchAll(written)]
    .map((match) => match[1]!.trim())
    .filter((text) => !/[\u3040-\u30ff]/.test(text)) // Japanese is what is learned here
}

/** Splits a call's arguments into their string literals and whatever else stands there. */
function argumentsOf(code: string, start: number): { literals: string[]; code: string }[] {
  const result = [{ literals: [] as string[], code: '' }]
  const token = /\/\/.*|\/\*[^]*?\*\/|(['"`])((?:\\[^]|(?!\1)[^\\])*)\1|[^]/gy
  token.lastIndex = start
  let depth = 0
  for (let match = token.exec(code); match; match = token.exec(code)) {
    const current = result.at(-1)!
    const [text, quote, literal] = match
    if (quote) {
      if (depth === 0) current.literals.push(literal!.replace(/\\(.)/g, '$1'))
    } else if (text.length === 1) {
      if ('([{'.includes(text)) depth += 1
      if (')]}'.includes(text) && --depth < 0) break
      if (text === ',' && depth === 0) result.push({ literals: [], code: '' })
      else if (text.trim()) current.code += text
    }
  }
  return result
}

function placeholders(text: string): string {
  return [...new Set(text.match(/\{\{\w+\}\}/g))].sort().join()
}

function sourceFiles(folder: string): string[] {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter(
      (path) =>
        /\.tsx?$/.test(path) &&
        !/\.(test|states)\.tsx?$/.test(path) &&
        !/^i18n[\\/]texts/.test(path),
    )
    .map((path) => join(folder, path))
}

if (import.meta.main) {
  const problems = [
    ...tableProblems(zhCN, 'en', en),
    ...tableProblems(zhCN, 'zhHant', zhHant),
    ...tableProblems(zhCN, 'zhCN', zhCN),
    ...Object.entries(en)
      .filter(([, text]) => /[\u4e00-\u9fff]/.test(text))
      .map(([key]) => `en has "${key}" in Chinese`),
    ...sourceFiles(join(import.meta.dirname, '../src')).flatMap((file) => {
      const code = readFileSync(file, 'utf8')
      const untranslated = file.endsWith('.tsx') ? textsPastTranslator(code) : []
      return [
        ...textsInCode(code)
          .filter((text) => !Object.hasOwn(zhCN, text))
          .map((text) => `${file} shows "${text}", which no table has`),
        ...untranslated.map((text) => `${file} shows "${text}" without translating it`),
      ]
    }),
  ]
  for (const problem of problems) console.error(problem)
  if (problems.length) process.exitCode = 1
  else console.log(`${Object.keys(zhCN).length} interface texts in three languages`)
}
