import { flashcard, gap, howToSay, listen, meaningOf, order, rule, teach, watch } from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const animals: UnitSource = {
  id: 'mivelo:lesson:8f5178521a82a8c3d43dbe4616e0dcce',
  title: ['Animals', '指认和谈论动物'],
  lessons: [
    {
      key: 'this-and-that',
      title: ['This and that', '这个与那个'],
      example: 'これは猫です。',
      artworkId: 'animals-demonstratives',
      cards: [
        teach(word('猫'), { clip: 'これは猫です。' }),
        teach(word('犬'), { clip: 'あれは犬です。' }),
        teach(word('鳥')),
        listen(word('猫'), word('犬'), word('鳥')),
        rule(
          ['This one, that one', '这个、那个'],
          [
            'これ is near you, それ is near the listener, and あれ is far from you both.',
            '「これ」在自己身边，「それ」在对方身边，「あれ」离双方都远。',
          ],
          sentence('これは猫です。'),
          sentence('あれは犬です。'),
        ),
        meaningOf(word('あれ'), word('これ'), word('鳥')),
        gap(sentence('あれは犬です。'), 'あれ', 'これ', '私[わたし]'),
        flashcard('これは猫です。'),
        order(sentence('あれは犬です。'), ['ねこです']),
      ],
    },
    {
      key: 'asking',
      title: ['Ask about animals', '询问动物'],
      example: '動物が好きですか。',
      artworkId: 'animals-fish-chicken-bird',
      cards: [
        teach(word('動物')),
        teach(word('かわいい'), { clip: 'かわいい猫ですね。' }),
        teach(word('大きい'), { clip: '象は大きい動物です。' }),
        howToSay(word('かわいい'), word('大きい'), word('動物')),
        rule(
          ['Asking with か', '用「か」提问'],
          [
            'Add か to the end and a sentence becomes a question. The word order stays the same.',
            '在句尾加上「か」就成了问句，语序不变。',
          ],
          sentence('動物が好きですか。'),
        ),
        watch('あの動物は何ですか。羊です。', [
          '何 means “what”. Before です it is read なん.',
          '「何」是“什么”，在「です」前读作「なん」。',
        ]),
        gap(sentence('動物が好きですか。'), 'か', 'よ', 'を'),
        listen(sentence('かわいい犬ですね。'), sentence('かわいい猫ですね。')),
        order(sentence('象は大きい動物です。')),
      ],
    },
  ],
}
