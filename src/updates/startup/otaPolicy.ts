import { asRecord } from '@/lib/valueChecks'
import type { UpdateManifest } from '@/platform/updates/contract'

/** A bundle's own release, and the lowest one that may still run once it is known. */
export type OtaPolicy = { release: number; minimum: number }

/** Undefined for a bundle of another runtime, or one without a valid release record. */
export function otaPolicy(
  manifest: UpdateManifest | null | undefined,
  runtime: string,
): OtaPolicy | undefined {
  if (manifest?.runtimeVersion !== runtime) return undefined
  const configuration = asRecord(asRecord(manifest.extra).expoClient)
  const { release, minimum } = asRecord(asRecord(configuration.extra).miveloOta)
  if (!isWhole(release) || !isWhole(minimum)) return undefined
  return release >= 1 && minimum >= 0 && minimum <= release ? { release, minimum } : undefined
}

const isWhole = (value: unknown): value is number => Number.isSafeInteger(value)
