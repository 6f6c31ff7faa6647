const KATAKANA_OFFSET = 0x60

/** A katakana sounds like its hiragana, and has no recording of its own. */
export function kanaRecordingKey(text: string): string {
  return text
    .trim()
    .normalize('NFC')
    .replace(/[ァ-ヶ]/g, (kana) => String.fromCharCode(kana.charCodeAt(0) - KATAKANA_OFFSET))
}
