/*
 * Builds the table of rules by which an inflected Japanese text is led back to its dictionary
 * form, one step at a time. The helpers from inflectionChanges.ts deliver changes as triples of
 * tag, old ending and changed ending, and step turns a list of them into one rule with parallel
 * lists. The other builders call step and then replace the type of what it returns. Rules are
 * joined by their tags alone: what one rule has as dec_tag, another must have as con_tag to go on
 * from there. The table is built once, when the module loads.
 */
import {
  adjective,
  after,
  followedBy,
  godan,
  ichidan,
  kuru,
  PLAIN_FORMS,
  shortened,
  SLANG_ADJECTIVES,
  suru,
  VERBS,
  zuru,
  type Change,
} from './inflectionChanges.ts'

// Each rule undoes one step of an inflection: what ends in `con_end` ended in `dec_end` before.
// The tags say what the text is before and after the step, and so which steps can meet.

export type DeconjugationRule = {
  /** "neverfinalrule": never the last step of an inflection; "onlyfinalrule": always the last. */
  type: 'stdrule' | 'onlyfinalrule' | 'rewriterule' | 'neverfinalrule' | 'contextrule'
  /**
   * Names the extra condition of a rule whose type is "contextrule"; rules that do not come from
   * inContext lack it. The endings concerned are short and also close ordinary words: 捨てる ends in
   * てる without being a て form with る behind it, so ending and tag do not settle the matter.
   */
  contextrule?: 'saspecial' | 'temirurule' | 'v1inftrap'
  /**
   * The ending that undoing the step puts back. It is empty where the step only adds something, as
   * in changes made by after: 食べて loses て and gets nothing in its place. The table fills this with
   * lists, since step maps over its changes, and the entry at one index belongs to the same index
   * in con_end and dec_tag.
   */
  dec_end: string | readonly string[]
  /**
   * The ending that the text shows once the step is done. It can be empty, too: the infinitive of
   * 食べる is 食べ, so ichidan('') pairs る with nothing. Such an ending fits whatever text there is,
   * and only the tag narrows it down. Where both endings are empty, as in after('stem-a', ''), the
   * step leaves the text alone and gives it another tag.
   */
  con_end: string | readonly string[]
  /**
   * What the text is once the step is undone: a word class such as v5k, or a form that another
   * rule has to undo in turn. Separate tags keep apart what sounds alike: stem-ren-less takes た
   * and stem-ren-less-v takes だ, so 書い leads to 書いた and 読ん to 読んだ, but 読ん does not lead to 読んた.
   */
  dec_tag: string | readonly string[]
  /**
   * What the text counts as after the step, and so which endings can still be added. An excess
   * form in すぎる is tagged v1 and from then on inflects like 食べる. One tag usually holds for the
   * whole rule; in "passive/potential" six tags stand beside six changes, so a change added there
   * needs its tag at the same place.
   */
  con_tag: string | readonly string[]
  /**
   * The name under which the step is listed in the result of a query, so a new wording also shows
   * in what the tests expect. It does not identify a rule, since several share one name, such as
   * "past" or "contracted". It is empty for two steps that change nothing but the tag:
   * stem-izenkei passing as stem-e, and stem-te as stem-te-defective, which lets every て form take
   * は and も.
   */
  detail: string
}

/**
 * Used as a result tag and never as a dec_tag in the table, so no further step can build on such a
 * form. That is why ませんでした has a rule of its own instead of being put together from ません and
 * something after it.
 */
const NOTHING_FOLLOWS = 'uninflectable'

/**
 * Turns a list of changes into one rule. For suru('しよう') the lists become する, する for dec_end, しよう,
 * しよう for con_end and vs-i, vs-s for dec_tag, with the result as the tag of both.
 */
function step(
  detail: string,
  result: string | readonly string[],
  changes: readonly Change[],
): DeconjugationRule {
  // A list of result tags is never equal to the constant, so a rule with several results becomes a
  // "stdrule". The three maps run over the same changes in the same order, which is what keeps
  // their indexes in line; filtering just one of them would pair endings with the wrong tags.
  return {
    type: result === NOTHING_FOLLOWS ? 'onlyfinalrule' : 'stdrule',
    dec_end: changes.map(([, ending]) => ending),
    con_end: changes.map(([, , changed]) => changed),
    dec_tag: changes.map(([tag]) => tag),
    con_tag: result,
    detail,
  }
}

/** A stem that is no word before something follows it. */
function boundStem(detail: string, tag: string, changes: readonly Change[]): DeconjugationRule {
  // The type has to come after the spread, or the one set by step would win. 行か from 行く is such a
  // stem and needs ない or the like behind it. The infinitive and the adverbial stem are built with
  // step instead, because 食べ and 早く can stand by themselves.
  return { ...step(detail, tag, changes), type: 'neverfinalrule' }
}

/** An irregular word that changes as a whole. */
function wholeWord(detail: string, tag: string, changes: readonly Change[]): DeconjugationRule {
  // The type again replaces the one from step. Matching the whole word matters most for ある and ない:
  // taken as a mere ending, ない would turn 食べない into 食べある. It is also why かっこいい needs a line beside
  // いい, though かっこよかった ends in よかった.
  return { ...step(detail, tag, changes), type: 'rewriterule' }
}

/**
 * Adds a named condition to a finished rule and leaves its endings and tags as they are. The rule
 * loses the type it had, so one that ends in NOTHING_FOLLOWS would no longer be marked
 * "onlyfinalrule". The three rules wrapped here result in v5s or v1, where that mark does not
 * arise.
 */
function inContext(
  contextrule: DeconjugationRule['contextrule'],
  rule: DeconjugationRule,
): DeconjugationRule {
  // A new object is returned and the given rule stays unchanged; type and contextrule stand last
  // so that they win over its own values.
  return { ...rule, type: 'contextrule', contextrule }
}

/**
 * 食べられなかった shows how the steps meet. "past" takes った off and leaves 食べられなか as stem-ka, "(ka stem)"
 * makes it 食べられない, an adj-i, "negative" leaves 食べられ as stem-mizenkei, "(mizenkei)" restores 食べられる,
 * a v1, and "passive/potential" gives 食べる. Contractions are first spelled out and then undone like
 * the full form. One short form can stand for two full ones: きゃ is けば in 書きゃ and ければ in なきゃ, and
 * since an object holds a key only once, these are separate steps.
 */
const rules: readonly DeconjugationRule[] = [
  boundStem('(izenkei)', 'stem-izenkei', [...godan.e, ...ichidan('れ'), ['vs-s', 'する', 'せ']]),
  boundStem('(izenkei)', 'stem-e', [...kuru('く', 'れ'), ...suru('すれ'), ...zuru('ずれ')]),
  boundStem('', 'stem-e', after('stem-izenkei', '')),
  step('imperative', NOTHING_FOLLOWS, [
    ...godan.e.filter(([tag]) => tag !== 'v5aru'),
    ['v5aru', 'る', 'い'],
    ...ichidan('ろ'),
    ...ichidan('よ'),
    ...kuru('こ', 'い'),
    ...suru('しろ'),
    ...suru('せよ'),
    ...zuru('じろ'),
    ...zuru('ぜよ'),
  ]),
  boundStem("('a' stem)", 'stem-a', [...godan.a, ...suru('さ')]),
  boundStem('(unstressed infinitive)', 'stem-ren-less', [
    ...godan.ta,
    ...ichidan(''),
    ['v5aru', 'る', ''], // the past tense takes the っ of くださった with it
    ...kuru('き', ''),
    ...suru('し'),
    ...zuru('じ'),
  ]),
  boundStem('(unstressed infinitive)', 'stem-ren-less-v', godan.da),
  step('(infinitive)', 'stem-ren', [
    ...ichidan(''),
    ...godan.i,
    ...kuru('き', ''),
    ...suru('し'),
    ...zuru('じ'),
  ]),
  boundStem('(mizenkei)', 'stem-mizenkei', [
    ...ichidan(''),
    ...after('stem-a', ''),
    ...kuru('こ', ''),
    ...suru('し'),
    ...zuru('じ'),
    ...zuru('ぜ'),
  ]),
  step('volitional', 'form-volition', [
    ...followedBy(godan.o, 'う'),
    ...ichidan('よう'),
    ...kuru('こ', 'よう'),
    ...suru('しよう'),
    ...zuru('じよう'),
  ]),
  step('shortened volitional', 'form-volition', [...godan.o, ...kuru('こ', 'よ'), ...suru('しよ')]),
  step('contracted -te yarou (kansaiben)', 'form-volition', [
    ['stem-te', 'て', 'たろ'],
    ['stem-te', 'で', 'だろ'],
  ]),
  step('(adverbial stem)', 'stem-ku', adjective('く')),
  step('(suru verb noun stem)', ['vs-i', 'vs-s'], after('n', 'する')),
  boundStem('(ka stem)', 'stem-ka', adjective('か')),
  boundStem('(ke stem)', 'stem-ke', adjective('け')),
  step('classical attributive', NOTHING_FOLLOWS, adjective('き')),
  step('(stem)', 'stem-adj-base', adjective('')),
  step('excess', 'v1', after('stem-adj-base', 'すぎる')),
  step('excess', 'v1', after('stem-adj-base', '過ぎる')),
  step('seemingness', 'adj-na', after('stem-adj-base', 'そう', 'さそう')),
  step('seemingness', 'adj-na', after('stem-ren', 'そう')),
  step('hearsay', NOTHING_FOLLOWS, followedBy(PLAIN_FORMS, 'そう')),
  step('garu', 'v5r', after('stem-adj-base', 'がる')),
  step('noun form', NOTHING_FOLLOWS, after('stem-adj-base', 'さ')),
  step('seeming', 'adj-na', after('stem-adj-base', 'げ')),
  step('past', 'stem-past', after('stem-ren-less', 'た', 'った')),
  step('past', 'stem-past', after('stem-ren-less-v', 'だ')),
  step('past', 'stem-past', after('stem-ka', 'った')),
  wholeWord('past', 'stem-past', [
    ['adj-i', 'いい', 'よかった'],
    ['adj-i', 'かっこいい', 'かっこよかった'],
  ]),
  step('(te form)', 'stem-te', after('stem-ren-less', 'て')),
  step('(te form)', 'stem-te', after('stem-ren-less-v', 'で')),
  boundStem('', 'stem-te-defective', after('stem-te', '')),
  step('(te form)', 'stem-te', shortened('adj-i', { ねえで: 'ない', ねぇで: 'ない' })),
  step('(te form)', 'stem-te', shortened('adj-i', { ないで: 'ない' })),
  step('(te form)', 'stem-te-defective', adjective('くて')),
  wholeWord('(te form)', 'stem-te-defective', [['adj-i', 'いい', 'よくて']]),
  wholeWord('past', 'stem-past', [['exp', 'です', 'でした']]),
  wholeWord('(te form)', 'stem-te-defective', [['exp', 'です', 'でして']]),
  step('presumptive', NOTHING_FOLLOWS, after('stem-past', 'ろう')),
  step('presumptive', NOTHING_FOLLOWS, followedBy(PLAIN_FORMS, 'だろう')),
  step('presumptive', NOTHING_FOLLOWS, followedBy(PLAIN_FORMS, 'でしょう')),
  step('negative', 'adj-i', after('stem-mizenkei', 'ない')),
  step('slang negative', NOTHING_FOLLOWS, after('stem-mizenkei', 'ねえ', 'ねぇ', 'ねー')),
  step('slurred negative', NOTHING_FOLLOWS, after('stem-mizenkei', 'ん')),
  step('negative (kansaiben)', NOTHING_FOLLOWS, after('stem-mizenkei', 'へん')),
  step(
    'negative past (kansaiben)',
    NOTHING_FOLLOWS,
    after('stem-mizenkei', 'へんかった', 'んかった', 'なんだ'),
  ),
  step('adverbial negative', NOTHING_FOLLOWS, after('stem-mizenkei', 'ず')),
  step('without doing so', NOTHING_FOLLOWS, [
    ...after('stem-mizenkei', 'ずに'),
    ...after('stem-a', 'んで'),
  ]),
  step('archaic negative', NOTHING_FOLLOWS, after('stem-mizenkei', 'ぬ')),
  step('archaic negative presumptive', NOTHING_FOLLOWS, after('stem-mizenkei', 'ざらん')),
  step('archaic negative presumptive', NOTHING_FOLLOWS, after('stem-mizenkei', 'じ')),
  step('negative (classical)', NOTHING_FOLLOWS, suru('せん')),
  step('negative', 'adj-i', after('stem-ku', 'ない')),
  step('negative', NOTHING_FOLLOWS, after('stem-mizenkei', 'ざる')),
  wholeWord('negative', 'adj-i', [['v5r-i', 'ある', 'ない']]),
  step('adverbial negative', NOTHING_FOLLOWS, suru('せず')),
  step('without doing so', NOTHING_FOLLOWS, suru('せずに')),
  step('archaic negative', NOTHING_FOLLOWS, suru('せぬ')),
  step('potential', 'v1', [...suru('できる'), ...suru('出来る')]),
  step('formal negative', NOTHING_FOLLOWS, after('stem-ku', 'ありません')),
  step('formal negative past', NOTHING_FOLLOWS, after('stem-ku', 'ありませんでした')),
  step('polite', NOTHING_FOLLOWS, after('stem-ren', 'ます')),
  step('negative polite', NOTHING_FOLLOWS, after('stem-ren', 'ません')),
  step('negative polite (classical ぬ)', NOTHING_FOLLOWS, after('stem-ren', 'ませぬ')),
  step('past polite', NOTHING_FOLLOWS, after('stem-ren', 'ました')),
  step('te polite', NOTHING_FOLLOWS, after('stem-ren', 'まして')),
  step('past negative polite', NOTHING_FOLLOWS, after('stem-ren', 'ませんでした')),
  step('polite volitional', NOTHING_FOLLOWS, after('stem-ren', 'ましょう', 'ましょ')),
  step('polite volitional (kansaiben)', NOTHING_FOLLOWS, after('stem-ren', 'まひょ')),
  step('polite (childish)', NOTHING_FOLLOWS, after('stem-ren', 'まちゅ')),
  step('conditional', NOTHING_FOLLOWS, after('stem-ren-less', 'たら')),
  step('conditional', NOTHING_FOLLOWS, after('stem-ren-less-v', 'だら')),
  step('conditional', NOTHING_FOLLOWS, after('stem-ka', 'ったら')),
  step('formal conditional', NOTHING_FOLLOWS, after('stem-ren-less', 'たらば')),
  step('formal conditional', NOTHING_FOLLOWS, after('stem-ren-less-v', 'だらば')),
  step('formal conditional', NOTHING_FOLLOWS, after('stem-ka', 'ったらば')),
  step('provisional conditional', 'topic-condition', after('stem-e', 'ば')),
  step('provisional conditional', 'topic-condition', after('stem-ke', 'れば')),
  step('potential', 'v1', after('stem-izenkei', 'る')),
  step('potential', 'v1', after('stem-ren', 'える', 'うる', '得る')),
  step('potential', 'v1', kuru('こ', 'れる')),
  step('passive', 'v1', after('stem-a', 'れる')),
  step(
    'passive/potential',
    ['v1', 'v1-s', 'vz', 'vz', 'vs-s', 'vs-s'],
    [
      ...ichidan('られる'),
      ...zuru('ぜられる'),
      ...zuru('ざれる'),
      ['vs-s', 'する', 'せられる'],
      ['vs-s', 'する', 'しられる'],
    ],
  ),
  step('passive/potential', 'v1', [...kuru('こ', 'られる'), ...zuru('じられる')]),
  step('short causative', 'v5s', [
    ...ichidan('さす'),
    ...kuru('こ', 'さす'),
    ...suru('さす'),
    ['v5s', 'す', 'さす'],
  ]),
  inContext('saspecial', step('short causative', 'v5s', after('stem-a', 'す'))),
  step('causative', 'v1', after('stem-a', 'せる')),
  step('causative', 'v1', ichidan('させる')),
  step('causative', 'v1', [...kuru('こ', 'させる'), ...zuru('じさせる')]),
  step('finish/completely/end up', 'v5u', after('stem-te', 'しまう')),
  step('honorific receive', 'v5aru', after('stem-te', 'くださる')),
  step('honorific receive', 'v5aru', after('stem-te', '下さる')),
  step('remain without doing', 'v1', after('stem-mizenkei', 'ずにいる')),
  step('polite request', NOTHING_FOLLOWS, after('stem-te', 'ください')),
  step('polite request', NOTHING_FOLLOWS, after('stem-te', '下さい')),
  step('polite request', NOTHING_FOLLOWS, after('stem-te', 'くださいませ')),
  step('polite request', NOTHING_FOLLOWS, after('stem-te', '下さいませ')),
  step('polite command', NOTHING_FOLLOWS, after('stem-ren', 'なさい')),
  step('negative appearance', 'adj-na', after('stem-mizenkei', 'なさそう')),
  step('do for someone', 'v1', after('stem-te', 'あげる')),
  step('do for me', 'v1-s', after('stem-te', 'くれる')),
  step('have someone do', 'v5u', after('stem-te', 'もらう')),
  step('have someone do', 'v5u', after('stem-te', '貰う')),
  step('have someone do (humble)', 'v5k', after('stem-te', 'いただく')),
  step('have someone do (humble)', 'v5k', after('stem-te', '頂く')),
  step('do for someone (casual)', 'v5r', after('stem-te', 'やる')),
  step('do for someone (humble)', 'v1', after('stem-te', 'さしあげる', '差し上げる')),
  step('teiru', 'v1', after('stem-te', 'いる')),
  inContext('temirurule', step('temiru', 'v1', after('stem-te', 'みる'))),
  inContext('v1inftrap', step('teru (teiru)', 'v1', after('stem-te', 'る'))),
  step('teoru', 'v5r', after('stem-te', 'おる')),
  step('toru (teoru)', 'v5r', shortened('stem-te', { とる: 'て', どる: 'で' })),
  step('tearu', 'v5r-i', after('stem-te', 'ある')),
  step('teiku', 'v5k-s', after('stem-te', 'いく', '行く')),
  step('teku (teiku)', 'v5k-s', after('stem-te', 'く')),
  step('(te form)', 'stem-te-defective', adjective('くって')),
  step('tekuru', 'vk', after('stem-te', 'くる', '来る')),
  step('for now', 'v5k', after('stem-te', 'おく')),
  step('toku (for now)', 'v5k', shortened('stem-te', { とく: 'て', どく: 'で' })),
  step('topic/condition', 'topic-condition', after('stem-te-defective', 'は')),
  step('topic/condition', 'topic-condition', after('stem-te-defective', 'も')),
  step('kind request', NOTHING_FOLLOWS, after('stem-te', 'ちょうだい', '頂戴')),
  step('mai', NOTHING_FOLLOWS, [...ichidan('まい'), ...kuru('こ', 'まい')]),
  step('mai', NOTHING_FOLLOWS, suru('しまい')),
  step('mai', NOTHING_FOLLOWS, suru('すまい')),
  step('negative volition/conjecture', NOTHING_FOLLOWS, followedBy(VERBS, 'まい')),
  step('casual kind request', NOTHING_FOLLOWS, after('stem-ren', 'な')),
  step('while', NOTHING_FOLLOWS, after('stem-ren', 'ながら', 'つつ')),
  step('tari', NOTHING_FOLLOWS, after('stem-ren-less', 'たり')),
  step('tari', NOTHING_FOLLOWS, after('stem-ren-less-v', 'だり')),
  step('tari', NOTHING_FOLLOWS, after('stem-ka', 'ったり')),
  step('want', 'adj-i', [...after('stem-ren', 'たい'), ...after('stem-te', 'ほしい', '欲しい')]),
  step('too much', 'v1', after('stem-ren', 'すぎる', '過ぎる')),
  step('contracted', 'v5u', shortened('v5u', { ちゃう: 'てしまう' })),
  step(
    'contracted conditional (te-ireba)',
    NOTHING_FOLLOWS,
    shortened('topic-condition', { てりゃ: 'ていれば', でりゃ: 'でいれば' }),
  ),
  step(
    'contracted conditional (-reba)',
    NOTHING_FOLLOWS,
    shortened('topic-condition', {
      りゃ: 'れば',
      りゃあ: 'れば',
      きゃ: 'けば',
      しゃ: 'せば',
      ちゃ: 'てば',
      にゃ: 'ねば',
      みゃ: 'めば',
      ぎゃ: 'げば',
      びゃ: 'べば',
      や: 'えば',
    }),
  ),
  step('contracted', 'v5u', shortened('v5u', { じゃう: 'でしまう' })),
  step('contracted', 'v5u', shortened('v5u', { ちまう: 'てしまう' })),
  step('contracted', 'v5u', shortened('v5u', { じまう: 'でしまう' })),
  step('dialectal', 'v5u', shortened('v5u', { てまう: 'てしまう', でまう: 'でしまう' })),
  step('dialectal', 'v5u-s', shortened('v5u', { てもう: 'てしまう', でもう: 'でしまう' })),
  step(
    'contracted',
    NOTHING_FOLLOWS,
    shortened('topic-condition', { ちゃ: 'ては', ちゃあ: 'ては' }),
  ),
  step(
    'contracted',
    NOTHING_FOLLOWS,
    shortened('topic-condition', { じゃ: 'では', じゃあ: 'では' }),
  ),
  step(
    'contracted',
    NOTHING_FOLLOWS,
    shortened('topic-condition', { けりゃ: 'ければ', けりゃあ: 'ければ' }),
  ),
  step(
    'contracted',
    NOTHING_FOLLOWS,
    shortened('topic-condition', { きゃ: 'ければ', きゃあ: 'ければ' }),
  ),
  step('slurred', NOTHING_FOLLOWS, [
    ...shortened('v1', { てん: 'てる', でん: 'でる' }),
    ...shortened('v5r', { とん: 'とる', どん: 'どる' }),
  ]),
  step('slang negative', 'adj-i', shortened('adj-i', { んない: 'らない' })),
  step('slang negative (shirenai)', 'adj-i', shortened('adj-i', { しんない: 'しれない' })),
  step(
    'slurred negative conditional',
    NOTHING_FOLLOWS,
    shortened('topic-condition', { んなきゃ: 'らなければ' }),
  ),
  step(
    'slang negative',
    NOTHING_FOLLOWS,
    shortened('adj-i', { んねえ: 'らない', んねぇ: 'らない' }),
  ),
  step('slang negative conditional', NOTHING_FOLLOWS, after('stem-mizenkei', 'ねえと', 'ねぇと')),
  step('slang (ee/ii)', NOTHING_FOLLOWS, SLANG_ADJECTIVES),
  step('slang (irregular)', NOTHING_FOLLOWS, [
    ...['ええ', 'えぇ', 'えー'].flatMap((long): Change[] => [
      ['adj-i', 'わい', long],
      ['adj-i', 'よい', long],
    ]),
    ...adjective('ぇ', 'ぃ'),
  ]),
  step('presumptive', NOTHING_FOLLOWS, adjective('かろう')),
  step('negative conditional', NOTHING_FOLLOWS, [
    ...after('stem-mizenkei', 'ねば', 'ないと'),
    ...suru('せねば'),
  ]),
  step('colloquial negative conditional', NOTHING_FOLLOWS, [
    ...after('stem-mizenkei', 'にゃ'),
    ...suru('せにゃ'),
  ]),
  step('classical hypothetical conditional', NOTHING_FOLLOWS, [['vs-c', 'す', 'せば']]),
  step('classical hypothetical conditional', NOTHING_FOLLOWS, adjective('くば')),
  step('classical hypothetical conditional', NOTHING_FOLLOWS, after('stem-a', 'ば')),
]

/**
 * Object.freeze reaches only the object it is given, which is why source is frozen by a call of
 * its own. The list of rules is guarded by its readonly type instead. Readers share the same rule
 * objects, so they have to treat them as constants.
 */
export const DECONJUGATION_RULES = Object.freeze({
  schemaVersion: 1,
  source: Object.freeze({
    origin: 'Written for this application, from the classes of Japanese verbs and adjectives.',
    vocabulary: 'Tags, names of steps and their order follow the JL project (Apache-2.0).',
  }),
  rules,
})
