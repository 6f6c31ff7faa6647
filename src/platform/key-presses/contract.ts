export type KeyPresses = {
  /**
   * From now on the space bar presses whatever can be pressed, and the arrow keys choose among radio
   * buttons. Returns its stop.
   */
  start(): () => void
}
