// `npm run bench [name]`: what our layers cost beside the bare engine, measured in the same run.
import { readdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { loadSource } from '../scripts/load-source.ts'

/** Two numbers for the same work. `ours / bare` is what counts: it holds on a slow machine too. */
export type BenchRow = { name: string; ours: number; bare: number; unit: string }

const wanted = process.argv[2]
const files = (await readdir(dirname(fileURLToPath(import.meta.url))))
  .filter((file) => file.endsWith('.ts') && file !== 'run.ts')
  .filter((file) => wanted === undefined || file.startsWith(wanted))

for (const file of files) {
  const { module, close } = await loadSource<{ default(): Promise<BenchRow[]> }>(`/bench/${file}`)
  for (const { name, ours, bare, unit } of await module.default()) {
    const ratio = (ours / bare).toFixed(2)
    console.log(
      `${name}: ${ours.toFixed(1)} ${unit}, bare ${bare.toFixed(1)} ${unit}, ratio ${ratio}`,
    )
  }
  await close()
}
process.exit(0)
