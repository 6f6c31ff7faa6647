import {
  complete,
  flashcard,
  gap,
  howToSay,
  listen,
  meaningOf,
  order,
  rule,
  teach,
  watch,
} from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const everyday: UnitSource = {
  id: 'mivelo-basic:basic:everyday',
  title: ['Everyday requests', '日常请求'],
  lessons: [
    {
      key: 'please',
      title: ['Please do, please don’t', '请做、请不要做'],
      example: 'ちょっと待ってください。',
      artworkId: 'teform-requests',
      cards: [
        teach(word('待つ'), { clip: 'ちょっと待ってください。' }),
        teach(word('忘れる'), { clip: '傘を忘れました。' }),
        rule(
          ['The ない-form', '动词的「ない」形', '動詞的「ない」形'],
          [
            'Verbs like 忘れる and 教える change る to ない. The others change their last “u” sound to “a” and add ない: 待つ becomes 待たない, and 帰る 帰らない. 買う becomes 買わない, する しない, 来る 来ない (こない), and ある just ない.',
            '「忘れる」「教える」这类动词把「る」换成「ない」。其他动词把词尾的 u 段音换成 a 段音，再加「ない」：「待つ」变成「待たない」，「帰る」变成「帰らない」。「買う」变成「買わない」，「する」变成「しない」，「ある」变成「ない」，「来る」变成「来ない」（こない）。',
            '「忘れる」「教える」這類動詞把「る」換成「ない」。其他動詞把詞尾的 u 段音換成 a 段音，再加「ない」：「待つ」變成「待たない」，「帰る」變成「帰らない」。「買う」變成「買わない」，「する」變成「しない」，「ある」變成「ない」，「来る」變成「来ない」（こない）。',
          ],
          sentence('宿題を忘れないでください。'),
        ),
        rule(
          ['てください and ないでください', '「てください」与「ないでください」'],
          [
            'The て-form with ください asks for something. The ない-form with でください asks somebody not to.',
            '「て」形加「ください」表示请求；「ない」形加「でください」表示请对方不要做。',
          ],
          sentence('ちょっと待ってください。'),
          sentence('宿題を忘れないでください。'),
        ),
        gap(sentence('宿題を忘れないでください。'), 'ないで', 'て', 'ません'),
        teach(word('教える'), {
          clip: '駅までの道を教えてください。',
          note: ['It means both “teach” and “tell”.', '既有“教”的意思，也有“告诉”的意思。'],
        }),
        listen(sentence('駅までの道を教えてください。'), sentence('ゆっくり話してください。')),
        flashcard('ちょっと待ってください。'),
        order(sentence('宿題を忘れないでください。'), ['わすれて']),
      ],
    },
    {
      key: 'may-i',
      title: ['May I? Shall I?', '可以吗？我来吧？'],
      example: '箱を開けてもいいですか。',
      artworkId: 'advice-requests',
      cards: [
        teach(word('開ける'), { clip: '箱を開けてもいいですか。' }),
        teach(word('使う')),
        rule(
          ['Asking permission', '请求许可'],
          [
            'てもいいですか asks whether you may. ましょうか offers to do something for the other person.',
            '「てもいいですか」询问是否可以做；「ましょうか」表示主动提出帮对方做。',
          ],
          sentence('箱を開けてもいいですか。'),
          sentence('鍵を探すのを手伝いましょうか。'),
        ),
        watch('すみません、電話を使ってもいいですか。'),
        gap(sentence('箱を開けてもいいですか。'), 'ても', 'ないで', 'たい'),
        teach(word('手伝う'), { clip: 'パーティーの準備を手伝ってください。' }),
        meaningOf(word('手伝う'), word('使う'), word('開ける'), word('待つ')),
        complete(
          sentence('すみません、電話を使ってもいいですか。'),
          ['を', 'ても'],
          ['に', 'たら'],
        ),
      ],
    },
    {
      key: 'where-it-is',
      title: ['Where things are', '东西在哪里'],
      example: '猫は机の下にいます。',
      artworkId: 'places-where',
      cards: [
        rule(
          ['います and あります', '「います」与「あります」'],
          [
            'People and animals take います, things take あります. The place takes に.',
            '人和动物用「います」，物品用「あります」，所在的位置后面用「に」。',
          ],
          sentence('猫は机の下にいます。'),
          sentence('新聞は机の上にあります。'),
        ),
        teach(word('上'), { clip: '机の上に鉛筆があります。' }),
        teach(word('下'), { clip: '木の下に犬がいます。' }),
        teach(word('中'), { clip: 'お金はかばんの中にあります。' }),
        teach(word('前'), { clip: '店の前に猫がいます。' }),
        howToSay(word('中'), word('上'), word('下'), word('前')),
        gap(sentence('店の前に猫がいます。'), 'います', 'あります', 'します'),
        flashcard('猫は机の下にいます。'),
        complete(
          sentence('新聞は机の上にあります。'),
          ['上[うえ]', 'あります'],
          ['下[した]', 'います'],
        ),
      ],
    },
  ],
}
