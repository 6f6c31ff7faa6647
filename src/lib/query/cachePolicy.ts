/** Every limit of every cache, in one table. */
export const cachePolicy = {
  query: { staleMs: 60_000, unusedMs: 60_000 },
  listSnapshots: { maxEntries: 20, maxChars: 1_000_000, writeDelayMs: 100 },
  study: {
    pageSize: 60,
    maxPages: 5,
    unusedMs: 300_000,
    maxInactiveQueries: 20,
    changeBatchMs: 25,
    /** One notice names this many changed words, and means the whole learning space beyond. */
    maxChangedIdentities: 200,
    entryBatchSize: 200,
    sweepMs: 300_000,
    transientBytes: 33_554_432,
  },
  sqlite: { cacheSizeKb: 51_200 },
  posters: { downloadConcurrency: 2, bytes: 536_870_912, reserveBytes: 134_217_728 },
  speech: { bytes: 67_108_864, reserveBytes: 134_217_728 },
  materials: { maxEntries: 200, freshMs: 86_400_000, metadataRetentionMs: 604_800_000 },
} as const
