import { flashcard, gap, howToSay, listen, order, rule, teach } from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const colors: UnitSource = {
  id: 'mivelo:lesson:8068df6d1b3994ff5092ef1e3cbc2315',
  title: ['Colors', '描述物品的颜色'],
  lessons: [
    {
      key: 'red-and-blue',
      title: ['Red and blue', '红与蓝'],
      example: '赤いりんごです。',
      artworkId: 'colors-i',
      cards: [
        teach(word('赤い'), { clip: '赤いりんごです。' }),
        teach(word('青い'), { clip: '夏の空は青いです。' }),
        teach(word('りんご')),
        listen(word('青い'), word('赤い'), word('りんご')),
        rule(
          ['Two places for an adjective', '形容词的两个位置'],
          [
            'An adjective in い stands right before its noun, or at the end before です.',
            '以「い」结尾的形容词可以直接放在名词前，也可以放在句末的「です」前。',
          ],
          sentence('赤いりんごです。'),
          sentence('父の車は赤いです。'),
        ),
        gap(sentence('夏の空は青いです。'), '青[あお]い', '赤[あか]い', '大[おお]きい'),
        flashcard('赤いりんごです。'),
        order(sentence('赤いりんごです。'), ['あおい']),
      ],
    },
    {
      key: 'black-and-white',
      title: ['Black and white', '黑与白'],
      example: 'あの猫は黒いです。',
      artworkId: 'colors-nouns',
      cards: [
        teach(word('黒い'), { clip: 'あの猫は黒いです。' }),
        teach(word('白い'), { clip: '空に白い鳥がいます。' }),
        teach(word('色'), { clip: 'どの色が好きですか。' }),
        howToSay(word('白い'), word('黒い'), word('青い'), word('赤い')),
        rule(
          ['この, その, あの', '「この」「その」「あの」'],
          [
            'These always stand before a noun. これ, それ and あれ stand alone.',
            '这三个词后面必须接名词；「これ」「それ」「あれ」则单独使用。',
          ],
          sentence('あの猫は黒いです。'),
        ),
        gap(sentence('あの猫は黒いです。'), 'あの', 'あれ', 'どこ'),
        listen(word('黒い'), word('白い'), word('色')),
        order(sentence('あの猫は黒いです。'), ['しろいです']),
      ],
    },
  ],
}
