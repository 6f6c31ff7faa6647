import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Kept in the environment: modules loaded afresh, as after a restart, find the same files. */
export function dataDirectory(): string {
  const known = process.env.PELTO_DATA_DIRECTORY
  if (known) return known
  const created = mkdtempSync(join(tmpdir(), 'pelto-data-'))
  process.env.PELTO_DATA_DIRECTORY = created
  process.once('exit', () => rmSync(created, { recursive: true, force: true }))
  // Workers of tests are ended by a signal, and without this nothing would be removed.
  process.once('SIGTERM', () => process.exit())
  return created
}
