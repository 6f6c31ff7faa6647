import { parseJson } from '@/lib/ids/publicIds'
import { isRecord } from '@/lib/valueChecks'

export type ResourceVersions = Record<string, number>

/** The versions of a clip's resources, from a record or its JSON text. What is no version is left out. */
export function resourceVersionsOf(value: unknown): ResourceVersions {
  const versions = parseJson(value)
  if (!isRecord(versions)) return {}
  return Object.fromEntries(Object.entries(versions).filter(isVersion))
}

function isVersion(entry: [string, unknown]): entry is [string, number] {
  return Number.isSafeInteger(entry[1]) && (entry[1] as number) >= 0
}
