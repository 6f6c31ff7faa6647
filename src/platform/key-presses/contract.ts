export type KeyPresses = {
  /**
   * From now on the space bar presses whatever can be pressed, and a control that was busy keeps the
   * keyboard. Returns its stop.
   */
  start(): () => void
}
