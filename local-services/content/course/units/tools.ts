import { complete, gap, listen, meaningOf, order, rule, teach } from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const tools: UnitSource = {
  id: 'mivelo:lesson:fba0f3f473a12c1f4cd84996fe8b1634',
  title: ['Tools and languages', '说明工具与语言'],
  lessons: [
    {
      key: 'with-chopsticks',
      title: ['With chopsticks', '用筷子'],
      example: '箸でご飯を食べます。',
      artworkId: 'daily2-tools',
      cards: [
        teach(word('箸'), {
          note: [
            'The pitch falls after は. When it rises instead, はし is 橋, a bridge.',
            '音调在「は」之后下降。如果是上升的，「はし」就成了“桥”的意思。',
          ],
        }),
        teach(word('ご飯')),
        teach(word('食べる'), { clip: '箸でご飯を食べます。' }),
        teach(word('スプーン')),
        listen(word('箸'), word('ご飯'), word('スプーン')),
        rule(
          ['Tool + で', '工具 +「で」'],
          [
            'で follows the tool you use, and を follows what you use it on.',
            '「で」接在工具后面，「を」接在动作的对象后面。',
          ],
          sentence('箸でご飯を食べます。'),
          sentence('スプーンでカレーを食べます。'),
        ),
        gap(sentence('スプーンでカレーを食べます。'), 'で', 'へ', 'が'),
        complete(sentence('箸でご飯を食べます。'), ['で', 'を'], ['へ', 'が']),
      ],
    },
    {
      key: 'in-japanese',
      title: ['In Japanese', '用日语'],
      example: '日本語で話しましょう。',
      artworkId: 'daily2-languages',
      cards: [
        teach(word('日本語')),
        teach(word('話す'), {
          clip: '日本語で話しましょう。',
          note: [
            'A language is a tool too, so it takes で.',
            '语言也是一种工具，所以后面用「で」。',
          ],
        }),
        teach(word('分かる'), { clip: '日本語が少し分かります。' }),
        meaningOf(word('話す'), word('分かる'), word('食べる')),
        teach(sentence('ゆっくり話してください。'), {
          clip: 'ゆっくり話してください。',
          note: ['A learner’s most useful sentence.', '这是学习者最用得上的一句话。'],
        }),
        gap(sentence('日本語で話しましょう。'), 'で', 'へ', 'の'),
        listen(sentence('すみません、分かりません。'), sentence('日本語が少し分かります。')),
        order(sentence('ゆっくり話してください。')),
      ],
    },
  ],
}
