import { phrase, type Phrase } from './phrase.ts'

export type KanaRow = {
  /** As the pictures of the path name it. */
  row: string
  hiragana: string
  sounds: string
  /** Written with this row and the ones before it alone. */
  words: { hiragana: readonly [Phrase, Phrase]; katakana: readonly [Phrase, Phrase] }
}

/** In the order of teaching. A review follows each group. */
export const KANA_ROW_GROUPS: readonly (readonly KanaRow[])[] = [
  [
    {
      row: 'a',
      hiragana: 'あいうえお',
      sounds: 'a i u e o',
      words: {
        hiragana: [
          phrase('いえ', ['house', '房子', '房子']),
          phrase('あお', ['blue', '蓝色', '藍色']),
        ],
        katakana: [
          phrase('エア', ['air', '空气', '空氣']),
          phrase('ウエア', ['wear, clothing', '服装', '服裝']),
        ],
      },
    },
    {
      row: 'k',
      hiragana: 'かきくけこ',
      sounds: 'ka ki ku ke ko',
      words: {
        hiragana: [
          phrase('あか', ['red', '红色', '紅色']),
          phrase('えき', ['station', '车站', '車站']),
        ],
        katakana: [
          phrase('ココア', ['cocoa', '可可', '可可']),
          phrase('キウイ', ['kiwi fruit', '猕猴桃', '奇異果']),
        ],
      },
    },
    {
      row: 's',
      hiragana: 'さしすせそ',
      sounds: 'sa shi su se so',
      words: {
        hiragana: [
          phrase('すし', ['sushi', '寿司', '壽司']),
          phrase('かさ', ['umbrella', '雨伞', '雨傘']),
        ],
        katakana: [
          phrase('アイス', ['ice cream', '冰淇淋', '冰淇淋']),
          phrase('スイス', ['Switzerland', '瑞士', '瑞士']),
        ],
      },
    },
  ],
  [
    {
      row: 't',
      hiragana: 'たちつてと',
      sounds: 'ta chi tsu te to',
      words: {
        hiragana: [
          phrase('くつ', ['shoes', '鞋', '鞋子']),
          phrase('ちかてつ', ['subway', '地铁', '地下鐵']),
        ],
        katakana: [
          phrase('テスト', ['test', '测验', '測驗']),
          phrase('タコス', ['tacos', '墨西哥卷饼', '墨西哥捲餅']),
        ],
      },
    },
    {
      row: 'n',
      hiragana: 'なにぬねの',
      sounds: 'na ni nu ne no',
      words: {
        hiragana: [phrase('ねこ', ['cat', '猫', '貓']), phrase('いぬ', ['dog', '狗', '狗'])],
        katakana: [
          phrase('テニス', ['tennis', '网球', '網球']),
          phrase('ネクタイ', ['necktie', '领带', '領帶']),
        ],
      },
    },
    {
      row: 'h',
      hiragana: 'はひふへほ',
      sounds: 'ha hi fu he ho',
      words: {
        hiragana: [phrase('ふね', ['boat', '船', '船']), phrase('ほし', ['star', '星星', '星星'])],
        katakana: [
          phrase('ナイフ', ['knife', '小刀', '小刀']),
          phrase('ソフト', ['software', '软件', '軟體']),
        ],
      },
    },
  ],
  [
    {
      row: 'm',
      hiragana: 'まみむめも',
      sounds: 'ma mi mu me mo',
      words: {
        hiragana: [
          phrase('うみ', ['sea', '大海', '大海']),
          phrase('なまえ', ['name', '名字', '名字']),
        ],
        katakana: [
          phrase('トマト', ['tomato', '西红柿', '番茄']),
          phrase('メモ', ['note, memo', '便条', '便條']),
        ],
      },
    },
    {
      row: 'y',
      hiragana: 'やゆよ',
      sounds: 'ya yu yo',
      words: {
        hiragana: [phrase('やま', ['mountain', '山', '山']), phrase('ゆき', ['snow', '雪', '雪'])],
        katakana: [
          phrase('タイヤ', ['tire', '轮胎', '輪胎']),
          phrase('マヤ', ['the Maya', '玛雅', '馬雅']),
        ],
      },
    },
    {
      row: 'r',
      hiragana: 'らりるれろ',
      sounds: 'ra ri ru re ro',
      words: {
        hiragana: [
          phrase('さくら', ['cherry blossom', '樱花', '櫻花']),
          phrase('くるま', ['car', '汽车', '汽車']),
        ],
        katakana: [
          phrase('カメラ', ['camera', '相机', '相機']),
          phrase('ホテル', ['hotel', '酒店', '飯店']),
        ],
      },
    },
    {
      row: 'w-n',
      hiragana: 'わをん',
      sounds: 'wa wo n',
      words: {
        hiragana: [phrase('わたし', ['I, me', '我', '我']), phrase('ほん', ['book', '书', '書'])],
        katakana: [
          phrase('ワイン', ['wine', '葡萄酒', '葡萄酒']),
          phrase('レモン', ['lemon', '柠檬', '檸檬']),
        ],
      },
    },
  ],
  [
    {
      row: 'g',
      hiragana: 'がぎぐげご',
      sounds: 'ga gi gu ge go',
      words: {
        hiragana: [
          phrase('りんご', ['apple', '苹果', '蘋果']),
          phrase('かぎ', ['key', '钥匙', '鑰匙']),
        ],
        katakana: [
          phrase('ゴルフ', ['golf', '高尔夫', '高爾夫']),
          phrase('グラス', ['drinking glass', '玻璃杯', '玻璃杯']),
        ],
      },
    },
    {
      row: 'z',
      hiragana: 'ざじずぜぞ',
      sounds: 'za ji zu ze zo',
      words: {
        hiragana: [
          phrase('みず', ['water', '水', '水']),
          phrase('かぞく', ['family', '家人', '家人']),
        ],
        katakana: [
          phrase('ラジオ', ['radio', '收音机', '收音機']),
          phrase('サイズ', ['size', '尺寸', '尺寸']),
        ],
      },
    },
    {
      row: 'd',
      hiragana: 'だぢづでど',
      sounds: 'da ji zu de do',
      words: {
        hiragana: [
          phrase('まど', ['window', '窗户', '窗戶']),
          phrase('でんわ', ['telephone', '电话', '電話']),
        ],
        katakana: [
          phrase('ドア', ['door', '门', '門']),
          phrase('サラダ', ['salad', '沙拉', '沙拉']),
        ],
      },
    },
    {
      row: 'b',
      hiragana: 'ばびぶべぼ',
      sounds: 'ba bi bu be bo',
      words: {
        hiragana: [phrase('かばん', ['bag', '包', '包包']), phrase('ぶた', ['pig', '猪', '豬'])],
        katakana: [
          phrase('バス', ['bus', '公交车', '公車']),
          phrase('テレビ', ['television', '电视', '電視']),
        ],
      },
    },
    {
      row: 'p',
      hiragana: 'ぱぴぷぺぽ',
      sounds: 'pa pi pu pe po',
      words: {
        hiragana: [
          phrase('えんぴつ', ['pencil', '铅笔', '鉛筆']),
          phrase('さんぽ', ['a walk', '散步', '散步']),
        ],
        katakana: [
          phrase('パン', ['bread', '面包', '麵包']),
          phrase('ピアノ', ['piano', '钢琴', '鋼琴']),
        ],
      },
    },
  ],
]
