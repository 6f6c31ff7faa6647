/** The bytes of what is packaged with the application. */
export type PackagedFiles = {
  /** A browser fetches its assets, and has no files of them. */
  available: boolean
  /** Copies the asset into the device's storage if it isn't a file yet. */
  localUri(asset: number): Promise<string | undefined>
  /** Undefined for a directory and for a missing file. */
  size(uri: string): Promise<number | undefined>
  readBase64(uri: string, range: { offset: number; length: number }): Promise<string>
}
