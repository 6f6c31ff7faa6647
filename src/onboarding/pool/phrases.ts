/*
 * Holds the text of the phrases by tier, in a compact notation that `clipPools.ts` parses when it
 * loads. Order matters: a phrase's place in its tier becomes part of its id, by which its packaged
 * takes are found, and the launch screen and the primer poster pick phrases by place as well. So a
 * new phrase belongs at the end of its tier. The sentence and reading that come out of `words`
 * must equal the source lines of the takes, and the tests also want at most seven tokens and a
 * closing 。, ？ or ！.
 */
import type { VideoPoolTier } from './OnboardingClipEntry'

/**
 * English comes first, since `entryOf` reads index 0 into the English fields and index 1 into the
 * Chinese ones. Both are plain strings, so a swapped pair still compiles and would show each
 * learner the other language.
 */
type Copy = readonly [english: string, chinese: string]

/**
 * `romaji` becomes the identity of the target, `idn_ja_` and the letters. Two phrases may share
 * it: 大丈夫 stands in T3_a2 and in T4_b1, both as idn_ja_daijoubu, while their ids T3_P1 and T4_P5
 * keep them apart. In `words`, one space separates two words, and a second space in a row would
 * add an empty token. A bracket belongs to the kanji right before it, so kana endings stay
 * outside, as in 行[い]きましょう. One word needs the star, or building the pool throws. A word without a
 * slash is taken for a noun in the subtitle.
 */
export type Phrase = {
  /** The target in Latin letters. */
  romaji: string
  /** Between spaces, each with readings in brackets and its part of speech. A star marks the target. */
  words: string
  /**
   * Translates the whole sentence, not just the target. The subtitle shows one of the two by
   * locale as its supporting translation. The launch deck puts its own quotation marks around
   * each, “ ” for English and 「 」 for Chinese, so a text that brought its own would have them
   * twice.
   */
  meaning: Copy
  gloss: Copy
  /**
   * Becomes `posEn` and `posZh`, text for people to read. The subtitle's analysis takes its part
   * of speech from `words` instead, so the two are kept by hand and may differ: おはよう is 感嘆詞 there
   * and a greeting here. A correction to one does not reach the other.
   */
  label: Copy
  /**
   * Becomes the contextual note, copied as it is. Nothing here is parsed, unlike `words`, so
   * Japanese such as ございます can stand in the text without readings, and a star, slash or bracket
   * would appear as written.
   */
  note: Copy
}

/** The takes that say these are made from `local-services/content/sources/takes.txt`. */
export const PHRASES: Record<VideoPoolTier, readonly Phrase[]> = {
  T1_intro: [
    {
      romaji: 'ohayou',
      words: '*おはよう/感嘆詞 、/記号 いい/形容詞 天気[てんき]/名詞 だ/助動詞 ね/助詞 。/記号',
      meaning: ['Good morning, lovely weather!', '早上好，天气真好啊。'],
      gloss: ['good morning', '早上好'],
      label: ['Greeting · casual', '问候语 · 口语'],
      note: [
        'Said to family and friends in the morning. Add ございます to be polite.',
        '早上对家人、朋友说；要客气一些，就加上「ございます」。',
      ],
    },
    {
      romaji: 'arigatou',
      words: '本当[ほんとう]に/副詞 *ありがとう/感嘆詞 ！/記号',
      meaning: ['Thank you so much!', '真的谢谢你！'],
      gloss: ['thank you', '谢谢'],
      label: ['Thanks · casual', '道谢 · 口语'],
      note: [
        'The everyday thank-you between friends, for a present or a favor.',
        '朋友之间最常用的道谢，收到礼物、得到帮助时都能说。',
      ],
    },
    {
      romaji: 'kawaii',
      words: 'この/連体詞 猫[ねこ]/名詞 、/記号 *かわいい/形容詞 ！/記号',
      meaning: ['This cat is so cute!', '这只猫好可爱！'],
      gloss: ['cute', '可爱'],
      label: ['Adjective · praise', '形容词 · 赞叹'],
      note: [
        'For animals, children, clothes: anything that makes you smile.',
        '动物、孩子、衣服，凡是讨人喜欢的都能这样夸。',
      ],
    },
    {
      romaji: 'oishii',
      words: 'この/連体詞 ケーキ/名詞 、/記号 *おいしい/形容詞 ね/助詞 。/記号',
      meaning: ['This cake is delicious, isn’t it?', '这个蛋糕真好吃啊。'],
      gloss: ['delicious', '好吃'],
      label: ['Adjective · taste', '形容词 · 味道'],
      note: [
        'Said of food and drink alike, often right after the first bite.',
        '吃的、喝的都能用，常常尝第一口就脱口而出。',
      ],
    },
    {
      romaji: 'suki',
      words: '海[うみ]/名詞 が/助詞 *好[す]き/形容動詞 です/助動詞 。/記号',
      meaning: ['I like the sea.', '我喜欢大海。'],
      gloss: ['to like', '喜欢'],
      label: ['Na-adjective · feelings', '形容动词 · 喜好'],
      note: ['What you like comes first, followed by が.', '喜欢的对象放在前面，后面接「が」。'],
    },
  ],
  T2_a1: [
    {
      romaji: 'isshoni',
      words: '*一緒[いっしょ]に/副詞 行[い]きましょう/動詞 。/記号',
      meaning: ['Let’s go together.', '一起去吧。'],
      gloss: ['together', '一起'],
      label: ['Adverb · inviting', '副词 · 邀请'],
      note: [
        'Put it before a verb to invite somebody along.',
        '放在动词前面，用来邀请对方一起做某事。',
      ],
    },
    {
      romaji: 'kirei',
      words: 'わあ/感嘆詞 、/記号 *きれい/形容動詞 です/助動詞 ね/助詞 。/記号',
      meaning: ['Wow, how beautiful!', '哇，真漂亮啊。'],
      gloss: ['beautiful', '漂亮'],
      label: ['Na-adjective · praise', '形容动词 · 赞叹'],
      note: [
        'For scenery and people. Of a room, it means “clean”.',
        '可以形容风景和人；形容房间时是“干净”的意思。',
      ],
    },
    {
      romaji: 'sumimasen',
      words: '*すみません/感嘆詞 、/記号 いくら/代名詞 です/助動詞 か/助詞 。/記号',
      meaning: ['Excuse me, how much is it?', '请问，多少钱？'],
      gloss: ['excuse me', '请问，不好意思'],
      label: ['Expression · polite', '惯用语 · 礼貌'],
      note: [
        'It gets somebody’s attention, and also serves as a light apology.',
        '既能用来叫住别人，也能表示轻微的歉意。',
      ],
    },
    {
      romaji: 'kudasai',
      words: 'コーヒー/名詞 を/助詞 *ください/動詞 。/記号',
      meaning: ['A coffee, please.', '请给我一杯咖啡。'],
      gloss: ['please give me', '请给我'],
      label: ['Request · ordering', '请求 · 点单'],
      note: [
        'Name the thing, add を and ください, and you have ordered.',
        '说出想要的东西，再加上「をください」，就点好了。',
      ],
    },
    {
      romaji: 'tanoshii',
      words: '旅行[りょこう]/名詞 は/助詞 *楽[たの]しい/形容詞 です/助動詞 ね/助詞 。/記号',
      meaning: ['Traveling is fun, isn’t it?', '旅行真开心啊。'],
      gloss: ['fun', '开心'],
      label: ['Adjective · feelings', '形容词 · 心情'],
      note: ['For a good time that you are having yourself.', '表示自己正乐在其中。'],
    },
  ],
  T3_a2: [
    {
      romaji: 'daijoubu',
      words:
        '心配[しんぱい]/名詞 しないで/動詞 、/記号 *大丈夫[だいじょうぶ]/形容動詞 だ/助動詞 よ/助詞 。/記号',
      meaning: ['Don’t worry, it’s all right.', '别担心，没事的。'],
      gloss: ['all right', '没事，没关系'],
      label: ['Na-adjective · reassuring', '形容动词 · 安慰'],
      note: [
        'It comforts somebody. With a rising tone, it asks “Are you OK?”',
        '用来安慰对方；句尾上扬时，就是在问“你没事吧？”',
      ],
    },
    {
      romaji: 'hisashiburi',
      words: '*久[ひさ]しぶり/名詞 、/記号 元気[げんき]/形容動詞 だった/助動詞 ？/記号',
      meaning: ['Long time no see! How have you been?', '好久不见，你还好吗？'],
      gloss: ['long time no see', '好久不见'],
      label: ['Greeting · casual', '问候语 · 口语'],
      note: [
        'For a friend you haven’t met in a while. The polite form is お久しぶりです.',
        '对许久未见的朋友说；礼貌的说法是「お久しぶりです」。',
      ],
    },
    {
      romaji: 'maniau',
      words: '急[いそ]げば/動詞 *間[ま]に合[あ]う/動詞 よ/助詞 。/記号',
      meaning: ['If we hurry, we’ll make it.', '快一点就来得及。'],
      gloss: ['to be in time', '来得及'],
      label: ['Verb · time', '动词 · 时间'],
      note: ['For catching a train or meeting a deadline.', '赶车、赶截止时间时都会用到。'],
    },
    {
      romaji: 'osusume',
      words: '*おすすめ/名詞 は/助詞 何[なん]/代名詞 です/助動詞 か/助詞 。/記号',
      meaning: ['What do you recommend?', '有什么推荐的吗？'],
      gloss: ['recommendation', '推荐'],
      label: ['Noun · ordering', '名词 · 点单'],
      note: ['Ask this when you can’t choose from the menu.', '看着菜单拿不定主意时，就这样问。'],
    },
    {
      romaji: 'tanoshimi',
      words: '夏休[なつやす]み/名詞 が/助詞 *楽[たの]しみ/名詞 です/助動詞 。/記号',
      meaning: ['I can’t wait for the summer vacation.', '我很期待暑假。'],
      gloss: ['looking forward to', '期待'],
      label: ['Noun · feelings', '名词 · 心情'],
      note: ['For something good that is still to come.', '用于还没到来的好事。'],
    },
  ],
  T4_b1: [
    {
      romaji: 'sekkaku',
      words: '*せっかく/副詞 だ/助動詞 から/助詞 、/記号 歩[ある]こう/動詞 。/記号',
      meaning: ['We’ve come all this way, so let’s walk.', '难得来一趟，走一走吧。'],
      gloss: ['since we have the chance', '难得'],
      label: ['Adverb · nuance', '副词 · 语气'],
      note: [
        'It says that a chance or an effort is too good to waste.',
        '表示机会难得、来之不易，浪费了可惜。',
      ],
    },
    {
      romaji: 'natsukashii',
      words: 'この/連体詞 景色[けしき]/名詞 、/記号 *懐[なつ]かしい/形容詞 なあ/助詞 。/記号',
      meaning: ['This view takes me back.', '这景色真让人怀念啊。'],
      gloss: ['it brings back memories', '令人怀念'],
      label: ['Adjective · feelings', '形容词 · 心情'],
      note: [
        'Said with a smile when something calls up a fond memory.',
        '某样东西勾起美好回忆时，笑着说出的话。',
      ],
    },
    {
      romaji: 'masaka',
      words: '*まさか/副詞 、/記号 財布[さいふ]/名詞 を/助詞 忘[わす]れた/動詞 ？/記号',
      meaning: ['Don’t tell me I forgot my wallet?', '不会吧，我忘带钱包了？'],
      gloss: ['no way, surely not', '不会吧'],
      label: ['Adverb · surprise', '副词 · 惊讶'],
      note: [
        'For something that you can hardly believe, or don’t want to.',
        '遇到难以置信、不愿相信的事时说。',
      ],
    },
    {
      romaji: 'yappari',
      words: '*やっぱり/副詞 、/記号 これ/代名詞 に/助詞 します/動詞 。/記号',
      meaning: ['I’ll have this one after all.', '我还是要这个吧。'],
      gloss: ['after all', '还是，果然'],
      label: ['Adverb · casual', '副词 · 口语'],
      note: [
        'For coming back to a first thought, or finding that you were right.',
        '想来想去回到最初的想法，或发现果然如此时说。',
      ],
    },
    {
      romaji: 'daijoubu',
      words: '君[きみ]/代名詞 なら/助詞 、/記号 きっと/副詞 *大丈夫[だいじょうぶ]/形容動詞 。/記号',
      meaning: ['Knowing you, you’ll be just fine.', '是你的话，一定没问题。'],
      gloss: ['will be fine', '没问题'],
      label: ['Na-adjective · encouraging', '形容动词 · 鼓励'],
      note: [
        'With なら and きっと, it tells somebody that you believe in them.',
        '和「なら」「きっと」连用，表示相信对方一定能行。',
      ],
    },
  ],
}
