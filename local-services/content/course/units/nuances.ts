import { complete, flashcard, gap, howToSay, meaningOf, rule, teach, watch } from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const nuances: UnitSource = {
  id: 'mivelo-basic:advanced:nuances',
  title: ['At the meeting table', '会议桌上'],
  lessons: [
    {
      key: 'careful-steps',
      title: ['Proceed with care', '谨慎行事'],
      example: '把握した上で、対応します。',
      artworkId: 'conditional-actions',
      cards: [
        teach(word('把握')),
        teach(word('柔軟')),
        teach(word('曖昧'), { clip: '説明が曖昧で、内容を把握できませんでした。' }),
        meaningOf(word('曖昧'), word('柔軟'), word('把握')),
        rule(
          ['た上で and おそれがある', '「た上で」与「おそれがある」'],
          [
            'た上で makes one step the basis of the next. おそれがある warns of a bad outcome, and is never used of a good one.',
            '「た上で」表示以前一步为前提再做下一步；「おそれがある」提醒可能出现不好的结果，不用于好事。',
          ],
          sentence('状況を把握した上で、柔軟に対応します。'),
          sentence('曖昧な返事は誤解を招くおそれがあります。'),
        ),
        gap(sentence('状況を把握した上で、柔軟に対応します。'), '上[うえ]で', 'のに', 'まま'),
        flashcard('曖昧な返事は誤解を招くおそれがあります。'),
        complete(
          sentence('曖昧な返事は誤解を招くおそれがあります。'),
          ['招[まね]く', 'おそれ'],
          ['決[き]める', 'はず'],
        ),
      ],
    },
    {
      key: 'stand-firm',
      title: ['Stand firm', '坚持立场'],
      example: '時には妥協して、柔軟に考えることも必要です。',
      artworkId: 'comparison-yori',
      cards: [
        teach(word('妥協'), { clip: '時には妥協して、柔軟に考えることも必要です。' }),
        teach(word('培う'), { clip: 'この仕事は信頼を培ういい機会になるでしょう。' }),
        teach(word('欠かす'), {
          clip: '朝のコーヒーは、一日の始まりに欠かせません。',
          note: [
            'Mostly met as 欠かせない, “indispensable”.',
            '多以「欠かせない」（不可或缺）的形式出现。',
          ],
        }),
        howToSay(word('培う'), word('欠かす'), word('招く')),
        rule(
          ['わけにはいかない', '「わけにはいかない」'],
          [
            'You would be able to, but duty or good sense forbids it.',
            '表示并非做不到，而是于情于理不能那样做。',
          ],
          sentence('曖昧なところを残したまま、妥協するわけにはいきません。'),
        ),
        gap(
          sentence('曖昧なところを残したまま、妥協するわけにはいきません。'),
          'わけにはいきません',
          'おそれがあります',
          'はずです',
        ),
        watch('味については一切妥協しません。毎朝市場へ行って、自分の目で魚を選びます。', [
          '一切 with a negative allows no exception at all.',
          '「一切」与否定呼应，表示毫无例外。',
        ]),
        watch('全体を把握するには、柔軟な考え方が欠かせません。'),
        complete(
          sentence('全体を把握するには、柔軟な考え方が欠かせません。'),
          ['把握[はあく]', '柔軟[じゅうなん]'],
          ['妥協[だきょう]', '曖昧[あいまい]'],
        ),
      ],
    },
  ],
}
