import type { LockContext } from '@powersync/common'

/** Reads a whole file and tells what is wrong in it, if anything. */
export async function findDamage(
  connection: Pick<LockContext, 'getOptional'>,
  schema = 'main',
): Promise<string | undefined> {
  // The quick check is content with an index that belongs to an earlier state of its table.
  const found = await connection.getOptional<{ integrity_check: string }>(
    `PRAGMA ${schema}.integrity_check(1)`,
  )
  return found?.integrity_check === 'ok' ? undefined : found?.integrity_check
}
