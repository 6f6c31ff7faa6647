import { complete, flashcard, gap, howToSay, listen, rule, teach, watch } from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const reasons: UnitSource = {
  id: 'mivelo-basic:intermediate-2:reasons',
  title: ['Reasons and opinions', '理由与看法'],
  lessons: [
    {
      key: 'because-although',
      title: ['Because, although', '原因与转折'],
      example: '準備したのに、延期されました。',
      artworkId: 'reasons1-why',
      cards: [
        teach(word('延期'), { clip: '台風の影響で、旅行は延期になりました。' }),
        teach(word('せっかく'), {
          note: [
            'It says that an effort or a chance is too good to waste.',
            '表示付出的努力或难得的机会，浪费了很可惜。',
          ],
        }),
        rule(
          ['ので and のに', '「ので」与「のに」'],
          [
            'ので gives a reason, calmly. のに says that things went against what you expected, often with regret.',
            '「ので」客观地说明原因；「のに」表示结果与预期相反，常带有遗憾。',
          ],
          sentence('予定があるので、今日は急いで帰ります。'),
          sentence('せっかく準備したのに、試合は延期されました。'),
        ),
        gap(sentence('予定があるので、今日は急いで帰ります。'), 'ので', 'のに', 'ても'),
        teach(word('影響')),
        listen(word('影響'), word('延期'), word('準備')),
        flashcard('台風の影響で、旅行は延期になりました。'),
        gap(sentence('せっかく準備したのに、試合は延期されました。'), 'のに', 'ので', 'から'),
      ],
    },
    {
      key: 'i-think',
      title: ['Say what you think', '表达看法'],
      example: '失敗も大切な経験だと思います。',
      artworkId: 'reported-speech-opinion',
      cards: [
        teach(word('失敗'), { clip: '失敗も大切な経験だと思います。' }),
        teach(word('工夫')),
        teach(word('効率')),
        howToSay(word('効率'), word('工夫'), word('失敗')),
        rule(
          ['と思います and はずです', '「と思います」与「はずです」'],
          [
            'と思います gives your opinion, and a noun takes だ before it. はずです says that you have good reason to expect something.',
            '「と思います」表达个人看法，前面是名词时要加「だ」；「はずです」表示有根据的推断。',
          ],
          sentence('失敗も大切な経験だと思います。'),
          sentence('少し工夫すれば、効率はもっと上がるはずです。'),
        ),
        gap(sentence('失敗も大切な経験だと思います。'), 'だと', 'なと', 'のと'),
        watch('環境を守るために、ごみを減らす工夫をしています。', [
          'ために after the dictionary form gives a purpose.',
          '动词原形加「ために」表示目的。',
        ]),
        complete(
          sentence('少し工夫すれば、効率はもっと上がるはずです。'),
          ['すれば', 'はず'],
          ['しても', 'ため'],
        ),
      ],
    },
  ],
}
