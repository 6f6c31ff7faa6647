// `npm run bench [name]`: what our layers cost beside the bare engine.
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { BenchRow } from '../bench/compare.ts'
import { build, localSettings, root } from './build.ts'
import { loadSource } from './load-source.ts'

const wanted = process.argv[2] ?? ''
const names = (await readdir(join(root, 'bench')))
  .filter((file) => file.endsWith('.ts'))
  .map((file) => file.replace(/\.ts$/, ''))
  .filter((name) => name !== 'compare')
const chosen = names.filter((name) => name.startsWith(wanted))
if (chosen.length === 0) {
  console.error(`There is no bench "${wanted}", only ${names.join(', ')}.`)
  process.exit(1)
}

if (chosen.some((name) => name.startsWith('browser')) && !process.env.PELTO_BUILD) {
  // As it is shipped: the build of the browser tests carries the gallery.
  await build({ name: 'bench', platform: 'web', settings: localSettings(8543) })
  process.env.PELTO_BUILD = 'bench'
}

console.log('Ours, the bare engine doing the same, and how many times as long ours takes:')
for (const name of chosen) {
  const { module, close } = await loadSource<{ default(): Promise<BenchRow[]> }>(
    `/bench/${name}.ts`,
  )
  for (const row of await module.default()) console.log(lineOf(row))
  await close()
}
process.exit(0) // the engine's workers would keep the process alive

function lineOf({ name, ours, bare, unit, against = 'bare', goal }: BenchRow): string {
  const shown = (value: number) =>
    `${value.toLocaleString('en', { maximumSignificantDigits: 3 })} ${unit}`
  const times = bare && (unit === '/s' ? bare / ours : ours / bare).toFixed(1)
  const comparison = bare ? `, ${against} ${shown(bare)}, ${times} times` : ''
  return `${name}: ${shown(ours)}${comparison}${goal ? ` (limit: ${goal})` : ''}`
}
