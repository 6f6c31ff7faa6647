export type FontFace = {
  /** The name by which styles ask for the face. */
  family: string
  /** The packaged file. */
  file: number
  /** A file of several megabytes: where faces can arrive later, nothing waits for this one. */
  large?: boolean
}

export type Fonts = {
  /**
   * A face for Japanese that is always there. Absent where the system looks at the language of a text:
   * a phone goes by its own, and would show learners the Chinese shapes of characters.
   */
  japanese?: string
  /** Ends once the faces can be drawn with. */
  load(faces: readonly FontFace[]): Promise<void>
}
