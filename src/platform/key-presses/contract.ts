export type KeyPresses = {
  /**
   * From now on the space bar presses whatever can be pressed, the arrow keys choose among radio
   * buttons, and a control that was busy keeps the keyboard. Returns its stop.
   */
  start(): () => void
}
