import type { MediaTransfers } from './contract'

export const mediaTransfers: MediaTransfers = { subscribe: () => {} }
