const UNLIKE_THEIR_SPELLING: Record<string, string> = {
  は: 'わ',
  へ: 'え',
  を: 'お',
  こんにちは: 'こんにちわ',
  こんばんは: 'こんばんわ',
  時には: 'ときにわ',
  わけにはいきません: 'わけにわいきません',
  ではありません: 'でわありません',
}

/** How a word is said: as it is read, but for three particles and what is made of them. */
export const soundOf = (text: string, reading: string): string =>
  UNLIKE_THEIR_SPELLING[text] ?? reading
