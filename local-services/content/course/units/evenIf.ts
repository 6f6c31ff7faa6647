import {
  complete,
  flashcard,
  gap,
  listen,
  meaningOf,
  order,
  rule,
  teach,
  untilRight,
  watch,
} from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const evenIf: UnitSource = {
  id: 'mivelo:lesson:91e611e26a372bd7e86804ecb05ba01e',
  title: ['Even so', '表达让步与坚持'],
  lessons: [
    {
      key: 'weather',
      title: ['Rain and cold', '下雨与寒冷'],
      example: '雨が降っています。',
      artworkId: 'time-clock',
      cards: [
        teach(word('雨')),
        teach(word('降る'), { clip: '雨が降っています。' }),
        teach(word('寒い'), { clip: '冬は寒いです。' }),
        listen(word('寒い'), word('雨'), word('降る')),
        rule(
          ['Right now: ています', '正在：「ています」'],
          [
            'The て-form of a verb with います tells what is going on. The て-form of 降る is 降って.',
            '动词的「て」形加上「います」，表示正在进行。「降る」的「て」形是「降って」。',
          ],
          sentence('雨が降っています。'),
          sentence('雪が降っています。'),
        ),
        meaningOf(
          sentence('雪が降っています。'),
          sentence('雨が降っています。'),
          sentence('冬は寒いです。'),
        ),
        untilRight(order(sentence('雨が降っています。'), ['ゆきが'])),
      ],
    },
    {
      key: 'temo',
      title: ['Even if', '即使……也'],
      example: '雨が降っても、行きます。',
      artworkId: 'even-if-basics',
      cards: [
        watch('雨が降っても、行きます。'),
        rule(
          ['Even if: ても', '即使：「ても」'],
          [
            'Add も to the て-form of a verb. An adjective in い changes it to くても, and a noun takes でも.',
            '动词的「て」形后加「も」；形容词把「い」换成「くても」；名词后加「でも」。',
          ],
          sentence('雨が降っても、行きます。'),
          sentence('寒くても、毎朝走ります。'),
          sentence('雨でも、散歩に行きます。'),
        ),
        gap(sentence('雨が降っても、行きます。'), 'ても', 'たら', 'ています'),
        teach(word('走る'), { clip: '寒くても、毎朝走ります。' }),
        gap(sentence('雨でも、散歩に行きます。'), 'でも', 'ても', 'くても'),
        flashcard('雨が降っても、行きます。'),
        untilRight(
          complete(
            sentence('寒くても、毎朝走ります。'),
            ['くても', '走[はし]ります'],
            ['でも', '歩[ある]きます'],
          ),
        ),
      ],
    },
  ],
}
