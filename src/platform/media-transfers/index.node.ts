import type { MediaTransfer, MediaTransfers } from './contract'

const listeners: ((transfer: MediaTransfer) => void)[] = []

export const mediaTransfers: MediaTransfers = {
  subscribe: (listener) => void listeners.push(listener),
}

export function simulateMediaTransfer(transfer: MediaTransfer): void {
  for (const listener of listeners) listener(transfer)
}
