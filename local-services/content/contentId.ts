import { createHash } from 'node:crypto'

/** A UUID that depends on a name alone, so that learners' progress outlives a new build. */
export function contentId(kind: string, name: string): string {
  const digits = createHash('sha256').update(`${kind}:${name}`).digest('hex')
  return digits.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*/, '$1-$2-8$3-8$4-$5')
}
