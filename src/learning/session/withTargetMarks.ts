import type { TranscriptToken } from '@/learning/content/ClipTranscript'

type Word = { identityId: string; authorityKey?: string; writtenForm?: string }

/** The tokens with those of the word marked: found by its id, its dictionary key, or its spelling. */
export function withTargetMarks<Token extends TranscriptToken>(
  tokens: readonly Token[],
  { identityId, authorityKey, writtenForm }: Word,
): readonly Token[] {
  if (tokens.some(({ isTarget }) => isTarget)) return tokens
  const found = [
    tokens.filter((token) => token.identityId === identityId),
    authorityKey ? tokens.filter((token) => token.authorityKey === authorityKey) : [],
    writtenForm ? firstRunSpelling(tokens, writtenForm) : [],
  ].find((matches) => matches.length > 0)
  return found ? tokens.map((token) => ({ ...token, isTarget: found.includes(token) })) : tokens
}

function firstRunSpelling<Token extends TranscriptToken>(tokens: readonly Token[], text: string) {
  for (let start = 0; start < tokens.length; start += 1) {
    let joined = ''
    for (let end = start; end < tokens.length && joined.length < text.length; end += 1) {
      joined += tokens[end]!.surface
      if (joined === text) return tokens.slice(start, end + 1)
    }
  }
  return []
}
