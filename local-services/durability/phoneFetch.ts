/**
 * The device build resolves `expo/fetch` to this, Node.js's own `fetch`, taken once at load.
 */
export const fetch = globalThis.fetch
