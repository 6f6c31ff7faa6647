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

export const likes: UnitSource = {
  id: 'mivelo:lesson:a6ad8d5362d9b4351393aacc2d6fb182',
  title: ['Sports and likes', '谈论运动与喜好'],
  lessons: [
    {
      key: 'i-like',
      title: ['Say what you like', '说出喜好'],
      example: '猫が好きです。',
      artworkId: 'adjectives-preferences',
      cards: [
        teach(word('好き'), { clip: '猫が好きです。' }),
        teach(word('楽しい'), { clip: 'サッカーは楽しいです。' }),
        teach(word('サッカー')),
        rule(
          ['The long mark ー', '长音符号「ー」', '長音符號「ー」'],
          [
            'In katakana, ー makes the sound before it longer. サッカー ends in a long “a”.',
            '片假名用「ー」把前面的音拉长一拍。「サッカー」最后是长音 a。',
            '片假名用「ー」把前面的音拉長一拍。「サッカー」最後是長音 a。',
          ],
          word('サッカー'),
        ),
        meaningOf(word('楽しい'), word('好き'), word('大きい')),
        rule(
          ['… が好きです', '「…が好きです」'],
          [
            '好き is an adjective, not a verb. So what you like takes が, not を.',
            '「好き」不是动词，所以喜欢的对象后面用「が」，不用「を」。',
          ],
          sentence('猫が好きです。'),
          sentence('犬が好きです。'),
        ),
        gap(sentence('犬が好きです。'), 'が', 'へ', 'で'),
        listen(
          sentence('猫が好きです。'),
          sentence('犬が好きです。'),
          sentence('動物が好きですか。'),
        ),
        order(sentence('サッカーは楽しいです。')),
      ],
    },
    {
      key: 'sports',
      title: ['Play a sport', '做运动'],
      example: '日曜日にサッカーをします。',
      artworkId: 'sports-practice',
      cards: [
        teach(word('テニス')),
        teach(word('する'), {
          clip: '日曜日にサッカーをします。',
          note: ['Sports are “done”: テニスをします.', '做运动用这个动词：「テニスをします」。'],
        }),
        teach(word('上手'), {
          clip: '妹はテニスが上手です。',
          note: ['It is praise, so don’t say it of yourself.', '这是夸奖别人的词，不用来说自己。'],
        }),
        teach(word('泳ぐ'), { clip: '海で泳ぎます。' }),
        howToSay(word('泳ぐ'), word('歩く'), word('する')),
        gap(sentence('日曜日にサッカーをします。'), 'を', 'へ', 'の'),
        flashcard('海で泳ぎます。'),
        complete(
          sentence('妹はテニスが上手です。'),
          ['テニス', '上手[じょうず]'],
          ['サッカー', '好[す]き'],
        ),
      ],
    },
  ],
}
