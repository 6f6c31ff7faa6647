/** The picture that the system shows while the application's script is being loaded. */
export type Splash = {
  /** Keeps it until `hide`, which then takes it away without a fade. */
  hold(): Promise<void>
  hide(): Promise<void>
}
