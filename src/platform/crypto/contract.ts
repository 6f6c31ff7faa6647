export type Crypto = {
  /** A random UUID, version 4. */
  randomUuid(): string
  randomBytes(count: number): Uint8Array
  /** The digest of the text's UTF-8 form, in lower-case hexadecimal digits. */
  sha256(text: string): Promise<string>
}
