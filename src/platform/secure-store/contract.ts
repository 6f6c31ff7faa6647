export type SecureStoreOptions = {
  /** The item can be read while the device is locked, once it was unlocked after a restart. */
  afterFirstUnlock?: boolean
}

/**
 * Short secret texts, encrypted by the system. Keys are made of letters, digits, ".", "-" and "_".
 * Items can outlive the application on the device.
 */
export type SecureStore = {
  /** Browsers have none: there nothing is found, and writing fails. */
  available: boolean
  getItem(key: string, options?: SecureStoreOptions): Promise<string | null>
  setItem(key: string, value: string, options?: SecureStoreOptions): Promise<void>
  /** Succeeds also when there is no such item. */
  removeItem(key: string, options?: SecureStoreOptions): Promise<void>
}
