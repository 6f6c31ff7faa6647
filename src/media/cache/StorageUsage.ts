/** The size of one store, and the part of it that clearing would free. */
export type StorageUsage = { bytes: number; reclaimableBytes: number }
