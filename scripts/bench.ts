// `npm run bench [name]`: what our layers cost beside the bare engine.
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { BenchRow } from '../bench/compare.ts'
import { root } from './build.ts'
import { loadSource } from './load-source.ts'

const wanted = process.argv[2] ?? ''
const names = (await readdir(join(root, 'bench')))
  .map((file) => file.replace(/\.ts$/, ''))
  .filter((name) => name !== 'compare')
const chosen = names.filter((name) => name.startsWith(wanted))
if (chosen.length === 0) {
  console.error(`There is no bench "${wanted}", only ${names.join(', ')}.`)
  process.exit(1)
}

console.log('Ours, the bare engine doing the same, and how many times as long ours takes:')
for (const name of chosen) {
  const { module, close } = await loadSource<{ default(): Promise<BenchRow[]> }>(
    `/bench/${name}.ts`,
  )
  for (const { name: work, ours, bare, unit } of await module.default()) {
    const times = unit === '/s' ? bare / ours : ours / bare
    const [our, their] = [ours, bare].map(
      (value) => `${value.toLocaleString('en', { maximumSignificantDigits: 3 })} ${unit}`,
    )
    console.log(`${work}: ${our}, bare ${their}, ${times.toFixed(1)} times as long`)
  }
  await close()
}
process.exit(0) // the engine's workers would keep the process alive
