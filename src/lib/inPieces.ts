/**
 * Converts a text a few hundred characters at a time. For the kana library: its time grows with the
 * square of a text's length and its stack with the length, and texts come from outside.
 */
export const inPieces = (text: string, convert: (piece: string) => string): string =>
  text.replace(/[^]{1,200}/gu, (piece) => convert(piece))
