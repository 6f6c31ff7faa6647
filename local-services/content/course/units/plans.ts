import { complete, flashcard, gap, listen, meaningOf, order, rule, teach } from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const plans: UnitSource = {
  id: 'mivelo-basic:intermediate-1:plans',
  title: ['Plans and experiences', '计划与经历'],
  lessons: [
    {
      key: 'plans',
      title: ['Make a plan', '做计划'],
      example: '週末の予定を決めましょう。',
      artworkId: 'dates-weekdays',
      cards: [
        teach(word('予定'), { clip: '週末の予定を決めましょう。' }),
        teach(word('決める')),
        teach(word('準備')),
        listen(word('準備'), word('予定'), word('週末')),
        rule(
          ['予定です and ことに決めました', '「予定です」与「ことに決めました」'],
          [
            'Both follow the dictionary form. 予定です tells what is scheduled, ことに決めました what you have decided.',
            '两者都接在动词原形后。「予定です」表示已有的安排，「ことに決めました」表示自己做出的决定。',
          ],
          sentence('週末は旅行の準備をする予定です。'),
          sentence('日本で働くことに決めました。'),
        ),
        gap(sentence('週末は旅行の準備をする予定です。'), 'する', 'します', 'して'),
        flashcard('週末の予定を決めましょう。'),
        order(sentence('日本で働くことに決めました。'), ['よていです']),
      ],
    },
    {
      key: 'have-you-ever',
      title: ['Have you ever …?', '你……过吗？'],
      example: '富士山に登ったことがありますか。',
      artworkId: 'verb-past-experience',
      cards: [
        teach(word('登る')),
        rule(
          ['たことがあります', '「たことがあります」'],
          [
            'After the た-form, ことがあります says that you have done something at least once in your life.',
            '「た」形加「ことがあります」，表示曾经有过某种经历。',
          ],
          sentence('富士山に登ったことがありますか。'),
        ),
        gap(sentence('富士山に登ったことがありますか。'), 'った', 'って', 'ります'),
        teach(word('経験'), { clip: '留学はいい経験になりました。' }),
        teach(word('慣れる'), {
          clip: '最近、日本の生活に慣れてきました。',
          note: [
            'てきました shows a change that has come little by little.',
            '「てきました」表示逐渐发生的变化。',
          ],
        }),
        meaningOf(word('慣れる'), word('決める'), word('登る')),
        flashcard('富士山に登ったことがありますか。'),
        complete(
          sentence('留学はいい経験になりました。'),
          ['経験[けいけん]', 'に'],
          ['予定[よてい]', 'を'],
        ),
      ],
    },
  ],
}
