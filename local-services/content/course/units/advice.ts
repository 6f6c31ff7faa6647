import { flashcard, gap, howToSay, meaningOf, order, rule, teach } from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const advice: UnitSource = {
  id: 'mivelo:lesson:4bcaaeb33feb01bd9c7d3ddf17880cad',
  title: ['Advice', '询问办法与建议', '詢問方法與建議'],
  lessons: [
    {
      key: 'how-about',
      title: ['How about …?', '……怎么样？'],
      example: 'この傘はどうですか。',
      artworkId: 'giving-things',
      cards: [
        teach(word('どう'), { clip: '明日の天気はどうですか。' }),
        teach(word('傘')),
        teach(word('天気')),
        howToSay(word('傘'), word('天気'), word('雨')),
        rule(
          ['… はどうですか', '「…はどうですか」'],
          [
            'It asks how something is, and it also makes a gentle suggestion.',
            '既可以询问情况，也可以委婉地提出建议。',
          ],
          sentence('明日の天気はどうですか。'),
          sentence('この傘はどうですか。'),
        ),
        gap(sentence('この傘はどうですか。'), 'どう', 'どこ', '何[なん]'),
        order(sentence('明日の天気はどうですか。')),
      ],
    },
    {
      key: 'what-to-do',
      title: ['What should I do?', '该怎么办？'],
      example: 'どうしたらいいですか。',
      artworkId: 'advice-requests',
      cards: [
        teach(sentence('どうしたらいいですか。'), { clip: 'どうしたらいいですか。' }),
        teach(word('聞く'), {
          clip: '先生に聞いたらどうですか。',
          note: ['It means both “listen” and “ask”.', '既有“听”的意思，也有“问”的意思。'],
        }),
        rule(
          ['The た-form', '动词的「た」形', '動詞的「た」形'],
          [
            'Take the て-form and say た for て, or だ for で: 寝て becomes 寝た. With たら, it means “if” or “when”.',
            '把「て」形的「て」换成「た」、「で」换成「だ」：「寝て」变成「寝た」。换成「たら」，就是“如果……”。',
            '把「て」形的「て」換成「た」、「で」換成「だ」：「寝て」變成「寝た」。換成「たら」，就是「如果……」。',
          ],
          sentence('早く寝た方がいいですよ。'),
        ),
        rule(
          ['Giving advice', '提出建议'],
          [
            'たらどうですか is a light suggestion. 方がいいです after the た-form is firmer: “you had better”.',
            '「たらどうですか」是较轻的建议；「た」形加「方がいいです」语气更强，相当于“最好……”。',
          ],
          sentence('先生に聞いたらどうですか。'),
          sentence('早く寝た方がいいですよ。'),
        ),
        meaningOf(
          sentence('早く寝た方がいいですよ。'),
          sentence('今日は早く起きました。'),
          sentence('子供はもう寝ました。'),
        ),
        gap(sentence('先生に聞いたらどうですか。'), 'たら', 'ても', 'たい'),
        flashcard('どうしたらいいですか。'),
        order(sentence('どうしたらいいですか。'), ['どこ']),
      ],
    },
  ],
}
