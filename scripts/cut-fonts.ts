// Cuts the Japanese typeface down to what a phone needs: `node scripts/run.mjs cut-fonts`.
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import subsetFont from 'subset-font'
import { root } from './build.ts'

/** In daily use too, though the character set below counts them among the rare ones. */
const FURTHER = '曖彙鬱楷諧毀嗅惧憬錮傲刹恣摯𠮟羞箋踪緻嘲塡貪丼剝訃璧哺頰喩瘍拉辣慄籠綺'

const source = join(root, 'node_modules/@expo-google-fonts/noto-sans-jp')
const target = join(root, 'assets/fonts')

await mkdir(target, { recursive: true })
const text = commonCharacters()
for (const face of ['400Regular', '700Bold']) {
  const name = `NotoSansJP_${face}.ttf`
  const font = await subsetFont(await readFile(join(source, face, name)), text, {
    targetFormat: 'truetype',
  })
  await writeFile(join(target, name), font)
  console.log(`${name} (${(font.length / 1024).toFixed(0)} KB)`)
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
  const ascii = Array.from({ length: 95 }, (_, index) => String.fromCharCode(32 + index)).join('')
  return ascii + FURTHER + new TextDecoder('euc-jp').decode(Uint8Array.from(bytes))
}
