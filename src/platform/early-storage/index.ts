import type { EarlyStorage } from './contract'

/** A phone's databases have no worker to start first, and are open before much could be drawn. */
export const earlyStorage: EarlyStorage = {
  firstVisit: false,
  getItem: () => null,
  setItem() {},
  removeItem() {},
}
