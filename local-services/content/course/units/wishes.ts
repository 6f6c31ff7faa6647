import { flashcard, gap, listen, meaningOf, order, rule, teach, watch } from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const wishes: UnitSource = {
  id: 'mivelo:lesson:915bac192136417bcdda1ed14f48b77a',
  title: ['Wants and wishes', '表达想要与想做'],
  lessons: [
    {
      key: 'things',
      title: ['I want this', '想要的东西'],
      example: '新しいカメラが欲しいです。',
      artworkId: 'wishes-nouns',
      cards: [
        teach(word('欲しい'), { clip: '新しいカメラが欲しいです。' }),
        teach(word('新しい')),
        teach(word('帽子')),
        meaningOf(word('新しい'), word('欲しい'), word('楽しい')),
        rule(
          ['… が欲しいです', '「…が欲しいです」'],
          [
            'Like 好き, 欲しい is an adjective. The thing you want takes が.',
            '「欲しい」是形容词，想要的东西后面用「が」。',
          ],
          sentence('新しいカメラが欲しいです。'),
          sentence('黒い帽子が欲しいです。'),
        ),
        gap(sentence('黒い帽子が欲しいです。'), 'が', 'で', 'へ'),
        flashcard('新しい自転車が欲しいです。'),
        order(sentence('新しいカメラが欲しいです。'), ['ぼうしが']),
      ],
    },
    {
      key: 'doing',
      title: ['I want to do this', '想做的事'],
      example: '寿司が食べたいです。',
      artworkId: 'wishes-actions',
      cards: [
        teach(word('寿司')),
        teach(word('旅行'), { clip: '日本を旅行したいです。' }),
        rule(
          ['… たいです', '「…たいです」'],
          [
            'Put たい in the place of ます: 食べます becomes 食べたい. Its object may take が or を.',
            '把「ます」换成「たい」：「食べます」变成「食べたい」。对象后面用「が」或「を」都可以。',
          ],
          sentence('寿司が食べたいです。'),
          sentence('冷たい水が飲みたいです。'),
        ),
        gap(sentence('寿司が食べたいです。'), 'たい', 'ます', 'ません'),
        watch('先生になりたいです。'),
        meaningOf(
          sentence('日本を旅行したいです。'),
          sentence('旅行は楽しかったです。'),
          sentence('先生になりたいです。'),
        ),
        listen(sentence('冷たい水が飲みたいです。'), sentence('水を飲みます。')),
        order(sentence('寿司が食べたいです。'), ['ほしいです']),
      ],
    },
  ],
}
