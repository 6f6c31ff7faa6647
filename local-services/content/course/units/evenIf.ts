import { complete, flashcard, gap, listen, meaningOf, order, rule, teach, watch } from '../cards.ts'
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
          ['The て-form', '动词的「て」形', '動詞的「て」形'],
          [
            'Verbs like 食べる, 見る and 寝る change る to て. The others change their last kana: う, つ, る to って (帰る becomes 帰って), む, ぶ, ぬ to んで, く to いて, ぐ to いで, す to して. 行く becomes 行って, する して, and 来る 来て (きて).',
            '「食べる」「見る」「寝る」这类动词把「る」换成「て」。其他动词（如「帰る」）看词尾：「う・つ・る」变成「って」，「む・ぶ・ぬ」变成「んで」，「く」变成「いて」，「ぐ」变成「いで」，「す」变成「して」。例外是「行って」「して」「来て」（きて）。',
            '「食べる」「見る」「寝る」這類動詞把「る」換成「て」。其他動詞（如「帰る」）看詞尾：「う・つ・る」變成「って」，「む・ぶ・ぬ」變成「んで」，「く」變成「いて」，「ぐ」變成「いで」，「す」變成「して」。例外是「行って」「して」「来て」（きて）。',
          ],
          sentence('ゆっくり話してください。'),
        ),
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
        order(sentence('雨が降っています。'), ['ゆきが']),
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
        complete(
          sentence('寒くても、毎朝走ります。'),
          ['くても', '走[はし]ります'],
          ['でも', '歩[ある]きます'],
        ),
      ],
    },
  ],
}
