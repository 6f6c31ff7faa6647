/** Chinese shares its characters with Japanese, which there stands in brackets and has kana. */
const JAPANESE_IN_CHINESE = /(「[^」]*[\p{sc=Hiragana}\p{sc=Katakana}][^」]*」)/u
const JAPANESE_ELSEWHERE = /([\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}ー]+)/u

/** A text in the learner's language. The Japanese in it stays whole, and is drawn and spoken as such. */
export function Prose({ text }: { text: string }) {
  const isChinese = document.documentElement.lang.startsWith('zh')
  return text.split(isChinese ? JAPANESE_IN_CHINESE : JAPANESE_ELSEWHERE).map((piece, index) =>
    index % 2 === 0 ? (
      piece
    ) : (
      <span key={index} lang="ja">
        {piece}
      </span>
    ),
  )
}
