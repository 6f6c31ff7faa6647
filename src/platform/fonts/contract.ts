export type FontFace = {
  /** The name by which styles ask for the face. */
  family: string
  /** The packaged file. */
  file: number
}

export type Fonts = {
  /**
   * A face for Japanese that is always there. Absent where the system looks at the language of a text:
   * a phone goes by its own, and would show learners the Chinese shapes of characters.
   */
  japanese?: string
  /** Ends once styles can ask for the faces. Where they come over the network, others stand in for them. */
  load(faces: readonly FontFace[]): Promise<void>
  /** Ends once texts in a face are as wide as they will stay, which measuring them has to wait for. */
  whenDrawn(family: string): Promise<void>
}
