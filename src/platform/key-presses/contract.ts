export type KeyPresses = {
  /** From now on the space bar presses whatever can be pressed. Returns its stop. */
  start(): () => void
}
