import { complete, flashcard, gap, listen, order, rule, teach } from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { sentence, word } from '../knownPhrases.ts'

export const actions: UnitSource = {
  id: 'mivelo:lesson:81e15b8b62dd999425ca9253a298fd5a',
  title: ['Say politely what you do', '礼貌地描述动作'],
  lessons: [
    {
      key: 'masu',
      title: ['I do, I don’t', '做与不做'],
      example: '本を読みます。',
      artworkId: 'politeverbs-actions',
      cards: [
        teach(word('飲む'), { clip: '水を飲みます。' }),
        teach(word('読む'), { clip: '本を読みます。' }),
        teach(word('見る'), { clip: '夜、テレビを見ます。' }),
        listen(word('読む'), word('飲む'), word('見る')),
        rule(
          ['From 飲む to 飲みます', '从「飲む」到「飲みます」', '從「飲む」到「飲みます」'],
          [
            'Verbs like 見る and 食べる change る to ます: 見ます. Most others change their last “u” sound to “i” and add ます: 飲む becomes 飲みます, and 帰る 帰ります.',
            '「見る」「食べる」这类动词把「る」换成「ます」：「見ます」。其他动词大多把词尾的 u 段音换成 i 段音，再加「ます」：「飲む」变成「飲みます」，「帰る」变成「帰ります」。',
            '「見る」「食べる」這類動詞把「る」換成「ます」：「見ます」。其他動詞大多把詞尾的 u 段音換成 i 段音，再加「ます」：「飲む」變成「飲みます」，「帰る」變成「帰ります」。',
          ],
          sentence('水を飲みます。'),
        ),
        rule(
          ['ます and ません', '「ます」与「ません」'],
          [
            'A polite verb ends in ます, for habits and for the future alike. For “not”, it ends in ません.',
            '礼貌形动词以「ます」结尾，既表示习惯，也表示将来。否定时换成「ません」。',
          ],
          sentence('本を読みます。'),
          sentence('私は肉を食べません。'),
        ),
        gap(sentence('私は肉を食べません。'), 'ません', 'ます', 'ましょう'),
        flashcard('水を飲みます。'),
        order(sentence('本を読みます。'), ['のみます']),
      ],
    },
    {
      key: 'mashita',
      title: ['I did, let’s do', '做了、一起做吧'],
      example: 'ここで写真を撮りましょう。',
      artworkId: 'politeverbs-play',
      cards: [
        teach(word('写真')),
        teach(word('撮る'), { clip: 'このカメラで鳥を撮りました。' }),
        teach(word('昨日')),
        rule(
          ['The past', '过去'],
          [
            'ます becomes ました, and ません becomes ませんでした.',
            '「ます」变成「ました」，「ません」变成「ませんでした」。',
          ],
          sentence('昨日、先生に会いました。'),
          sentence('昨日はテレビを見ませんでした。'),
        ),
        gap(sentence('昨日、先生に会いました。'), 'ました', 'ます', 'ましょう'),
        rule(
          ['Let’s …', '一起……吧'],
          ['ましょう suggests doing something together.', '「ましょう」用来提议一起做某事。'],
          sentence('ここで写真を撮りましょう。'),
        ),
        listen(sentence('このカメラで鳥を撮りました。'), sentence('ここで写真を撮りましょう。')),
        complete(sentence('ここで写真を撮りましょう。'), ['を', 'ましょう'], ['へ', 'ました']),
      ],
    },
  ],
}
