import type { SourceText } from '@/i18n/translator'

export type KanaGroupId = 'clear' | 'voiced' | 'contracted'

export type HiraganaGroup = {
  readonly id: KanaGroupId
  /** A source text of the interface. */
  readonly title: SourceText
  /** An empty text is a gap, which keeps the vowels in their columns. */
  readonly rows: readonly (readonly string[])[]
}

/** The kana that are taught. Each of them has a recording. */
export const hiraganaTable: { readonly groups: readonly HiraganaGroup[] } = {
  groups: [
    {
      id: 'clear',
      title: '清音',
      rows: [
        ['あ', 'い', 'う', 'え', 'お'],
        ['か', 'き', 'く', 'け', 'こ'],
        ['さ', 'し', 'す', 'せ', 'そ'],
        ['た', 'ち', 'つ', 'て', 'と'],
        ['な', 'に', 'ぬ', 'ね', 'の'],
        ['は', 'ひ', 'ふ', 'へ', 'ほ'],
        ['ま', 'み', 'む', 'め', 'も'],
        ['や', '', 'ゆ', '', 'よ'],
        ['ら', 'り', 'る', 'れ', 'ろ'],
        ['わ', '', '', '', 'を'],
        ['ん', '', '', '', ''],
      ],
    },
    {
      id: 'voiced',
      title: '浊音',
      rows: [
        ['が', 'ぎ', 'ぐ', 'げ', 'ご'],
        ['ざ', 'じ', 'ず', 'ぜ', 'ぞ'],
        ['だ', 'ぢ', 'づ', 'で', 'ど'],
        ['ば', 'び', 'ぶ', 'べ', 'ぼ'],
        ['ぱ', 'ぴ', 'ぷ', 'ぺ', 'ぽ'],
      ],
    },
    {
      id: 'contracted',
      title: '拗音',
      rows: [
        ['きゃ', 'きゅ', 'きょ'],
        ['しゃ', 'しゅ', 'しょ'],
        ['ちゃ', 'ちゅ', 'ちょ'],
        ['にゃ', 'にゅ', 'にょ'],
        ['ひゃ', 'ひゅ', 'ひょ'],
        ['みゃ', 'みゅ', 'みょ'],
        ['りゃ', 'りゅ', 'りょ'],
        ['ぎゃ', 'ぎゅ', 'ぎょ'],
        ['じゃ', 'じゅ', 'じょ'],
        ['びゃ', 'びゅ', 'びょ'],
        ['ぴゃ', 'ぴゅ', 'ぴょ'],
      ],
    },
  ],
}
