import { complete, flashcard, gap, listen, meaningOf, order, rule, teach } from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const going: UnitSource = {
  id: 'mivelo:lesson:66a9dcade030c766806a8209cb423992',
  title: ['Going and coming back', '表达去向与返回'],
  lessons: [
    {
      key: 'go-and-return',
      title: ['Go and go home', '去与回'],
      example: '学校へ行きます。',
      artworkId: 'movement-go-return',
      cards: [
        teach(word('学校')),
        rule(
          ['Small っ', '小写的「っ」', '小的「っ」'],
          [
            'A small っ is a beat of silence before the next sound: がっこう is ga, a stop, and a long ko.',
            '小写的「っ」表示停顿一拍再读下一个音：「がっこう」先读 ga，停一拍，再读长音 ko。',
            '小的「っ」表示停一拍再唸下一個音：「がっこう」先唸 ga，停一拍，再唸長音 ko。',
          ],
          word('学校'),
        ),
        teach(word('家')),
        teach(word('行く'), {
          clip: '学校へ行きます。',
          note: ['Said politely, it is 行きます.', '礼貌的说法是「行きます」。'],
        }),
        teach(word('帰る'), {
          clip: '家へ帰ります。',
          note: [
            'For going back to where you belong: home, or your country.',
            '用于回到自己的归属之地，比如家或祖国。',
          ],
        }),
        meaningOf(word('帰る'), word('行く'), word('学校')),
        rule(
          ['Place + へ', '地点 +「へ」'],
          [
            'へ (read “e”) follows the place you are heading for. The verb comes last.',
            '「へ」（读作 e）接在目的地后面，动词放在句末。',
          ],
          sentence('学校へ行きます。'),
          sentence('家へ帰ります。'),
        ),
        gap(sentence('学校へ行きます。'), 'へ', 'を', 'の'),
        listen(sentence('家へ帰ります。'), sentence('学校へ行きます。')),
        order(sentence('家へ帰ります。'), ['いきます']),
      ],
    },
    {
      key: 'where',
      title: ['Ask where', '问地点'],
      example: '駅はどこですか。',
      artworkId: 'places-where',
      cards: [
        teach(word('駅')),
        teach(word('どこ'), { clip: '駅はどこですか。' }),
        teach(word('すみません'), { clip: 'すみません、トイレはどこですか。' }),
        listen(word('駅'), word('家'), word('どこ')),
        rule(
          ['Where?', '在哪里？'],
          ['どこ stands just where the answer will stand.', '「どこ」放在答案所在的位置上。'],
          sentence('駅はどこですか。'),
          sentence('どこへ行きますか。'),
        ),
        meaningOf(
          sentence('どこへ行きますか。'),
          sentence('駅はどこですか。'),
          sentence('学校へ行きます。'),
        ),
        complete(sentence('駅はどこですか。'), ['駅[えき]', 'どこ'], ['家[いえ]', 'これ']),
        flashcard('どこへ行きますか。'),
        order(sentence('どこへ行きますか。'), ['えきは']),
      ],
    },
  ],
}
