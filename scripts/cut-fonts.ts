// Cuts the typefaces down to what is needed of them: `node scripts/run.mjs cut-fonts`.
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import subsetFont from 'subset-font'
import { root } from './build.ts'

/** In daily use too, though the character set below counts them among the rare ones. */
const FURTHER = '曖彙鬱楷諧毀嗅惧憬錮傲刹恣摯𠮟羞箋踪緻嘲塡貪丼剝訃璧哺頰喩瘍拉辣慄籠綺'

const packages = join(root, 'node_modules/@expo-google-fonts')
const target = join(root, 'assets/fonts')

await mkdir(target, { recursive: true })
// Phones draw Japanese with it.
for (const face of ['400Regular', '700Bold']) {
  await cut('noto-sans-jp', `NotoSansJP_${face}`, commonCharacters(), 'truetype')
}
// Browsers draw the rest with it, and fetch it over slow lines too.
for (const face of ['400Regular', '500Medium', '600SemiBold', '700Bold']) {
  await cut('inter', `Inter_${face}`, latinCharacters(), 'woff2')
}

async function cut(family: string, name: string, text: string, targetFormat: 'truetype' | 'woff2') {
  const file = join(packages, family, name.split('_')[1]!, `${name}.ttf`)
  const font = await subsetFont(await readFile(file), text, { targetFormat })
  const cutName = `${name}.${targetFormat === 'woff2' ? 'woff2' : 'ttf'}`
  await writeFile(join(target, cutName), font)
  console.log(`${cutName} (${(font.length / 1024).toFixed(0)} KB)`)
}

/** Those of Europe's Latin scripts, and the signs that our texts use. */
function latinCharacters(): string {
  return ascii() + charactersBetween(0xa0, 0x17f) + '–—‘’“”…•′″→←↑↓×−€™'
}

/**
 * The letters, signs and first level of characters of JIS X 0208. A phone draws the rarer ones with
 * a face of its own.
 */
function commonCharacters(): string {
  const rows = [1, 2, 3, 4, 5, 6, ...Array.from({ length: 32 }, (_, index) => 16 + index)]
  const bytes = rows.flatMap((row) =>
    Array.from({ length: 94 }, (_, cell) => [0xa0 + row, 0xa1 + cell]).flat(),
  )
  return ascii() + FURTHER + new TextDecoder('euc-jp').decode(Uint8Array.from(bytes))
}

function ascii(): string {
  return charactersBetween(0x20, 0x7e)
}

function charactersBetween(first: number, last: number): string {
  return String.fromCharCode(
    ...Array.from({ length: last - first + 1 }, (_, index) => first + index),
  )
}
