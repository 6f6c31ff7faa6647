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
} from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const transport: UnitSource = {
  id: 'mivelo:lesson:ed57ed917683cbe73a5393b8ed98bdc6',
  title: ['Getting around', '说明出行方式', '說明交通方式'],
  lessons: [
    {
      key: 'by-train',
      title: ['By train, by bus', '坐电车、坐公交车'],
      example: '電車で行きます。',
      artworkId: 'transport-vehicles',
      cards: [
        teach(word('電車'), { clip: '電車で行きます。' }),
        rule(
          ['Small ゃ, ゅ, ょ', '小写的「ゃ」「ゅ」「ょ」', '小的「ゃ」「ゅ」「ょ」'],
          [
            'They share a beat with the kana before them: し with a small ゃ is “sha”.',
            '它们和前一个假名合成一拍：「し」加小写的「ゃ」读作 sha。',
            '它們和前一個假名合成一拍：「し」加小的「ゃ」唸作 sha。',
          ],
          word('電車'),
          word('自転車'),
        ),
        teach(word('バス'), { clip: 'バスが来ました。' }),
        teach(word('自転車')),
        listen(word('自転車'), word('電車'), word('バス')),
        rule(
          ['Vehicle + で', '交通工具 +「で」'],
          ['で follows the way you travel, like “by”.', '「で」接在交通工具后面，表示“乘坐……”。'],
          sentence('電車で行きます。'),
          sentence('バスで学校へ行きます。'),
        ),
        gap(sentence('電車で行きます。'), 'で', 'を', 'の'),
        howToSay(word('バス'), word('自転車'), word('電車')),
        flashcard('電車で行きます。'),
        complete(sentence('バスで学校へ行きます。'), ['で', 'へ'], ['を', 'の']),
      ],
    },
    {
      key: 'ride-or-walk',
      title: ['Ride or walk', '骑车还是走路'],
      example: '駅まで歩きます。',
      artworkId: 'transport-companions',
      cards: [
        teach(word('乗る'), {
          clip: '自転車に乗ります。',
          note: ['What you ride takes に.', '乘坐的对象后面用「に」。'],
        }),
        teach(word('歩く'), { clip: '駅まで歩きます。' }),
        meaningOf(word('歩く'), word('乗る'), word('帰る')),
        gap(sentence('自転車に乗ります。'), 'に', 'を', 'の'),
        rule(
          ['From … to …', '从……到……'],
          [
            'から follows where you start, まで where you end.',
            '「から」接在起点后，「まで」接在终点后。',
          ],
          sentence('家から学校まで歩きます。'),
        ),
        listen(sentence('駅まで歩きます。'), sentence('駅で電車に乗ります。')),
        complete(sentence('家から学校まで歩きます。'), ['から', 'まで'], ['の']),
        order(sentence('自転車に乗ります。'), ['あるきます']),
      ],
    },
  ],
}
