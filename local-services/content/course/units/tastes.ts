import { flashcard, gap, listen, meaningOf, order, rule, teach, watch } from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const tastes: UnitSource = {
  id: 'mivelo:lesson:bbbbfa2e723f303ce8c618a7c5596000',
  title: ['How it tastes', '描述食物的味道'],
  lessons: [
    {
      key: 'sweet-and-sour',
      title: ['Sweet and sour', '甜与酸'],
      example: 'このケーキは甘いです。',
      artworkId: 'taste-fruit-drinks',
      cards: [
        teach(word('おいしい'), { clip: 'このお茶はおいしいです。' }),
        teach(word('甘い'), { clip: 'このケーキは甘いです。' }),
        teach(word('酸っぱい'), { clip: 'レモンは酸っぱいです。' }),
        meaningOf(word('甘い'), word('酸っぱい'), word('おいしい')),
        rule(
          ['Very, a little', '非常、有点儿'],
          [
            'とても makes an adjective stronger and 少し makes it weaker. Both stand before it.',
            '「とても」加强程度，「少し」减弱程度，都放在形容词前面。',
          ],
          sentence('このりんごはとても甘いです。'),
          sentence('このコーヒーは少し苦いです。'),
        ),
        gap(sentence('このりんごはとても甘いです。'), 'とても', '少[すこ]し', 'どこ'),
        flashcard('レモンは酸っぱいです。'),
        order(sentence('このケーキは甘いです。'), ['すっぱいです']),
      ],
    },
    {
      key: 'not-spicy',
      title: ['Spicy or not', '辣不辣'],
      example: 'このラーメンは辛くないです。',
      artworkId: 'taste-savory',
      cards: [
        teach(word('辛い'), { clip: 'このカレーは辛いです。' }),
        teach(word('苦い')),
        listen(word('辛い'), word('甘い'), word('苦い')),
        rule(
          ['Saying “not”', '形容词的否定'],
          [
            'Change the adjective’s last い to くない. But いい becomes よくない.',
            '把形容词最后的「い」换成「くない」。「いい」例外，变成「よくない」。',
          ],
          sentence('このカレーは辛いです。'),
          sentence('このラーメンは辛くないです。'),
        ),
        watch('辛い料理が好きですか。'),
        gap(
          sentence('このラーメンは辛くないです。'),
          '辛[から]くない',
          '辛[から]い',
          '甘[あま]くない',
        ),
        meaningOf(
          sentence('このカレーは辛いです。'),
          sentence('このラーメンは辛くないです。'),
          sentence('このケーキは甘いです。'),
        ),
        order(sentence('このラーメンは辛くないです。'), ['からいです']),
      ],
    },
  ],
}
