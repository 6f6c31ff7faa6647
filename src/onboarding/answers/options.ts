/*
 * Builds the choices of the four questions, with their texts already in the learner's language.
 * Each function takes the locale, fixes it in a local `copy` and returns a new list in the order
 * written here. The ids and word counts are the values kept as answers, while the rest is for
 * display or gives defaults that go with a choice. Since the texts are picked during the call, a
 * list made before a change of language keeps its old texts.
 */
import type { FoxMood } from '@/onboarding/fox/computePose'
import type { BrandIconName } from '@/ui/BrandIcon'
import { pickCopy } from './copy'
import type {
  AudioSequenceChoice,
  DailyWords,
  GoalId,
  LevelId,
  PainId,
  SubtitleModeChoice,
} from './magicAnswers'

/**
 * The `id` is what is stored in the end, as the only entry of `motivations`; the texts are never
 * saved with it.
 */
export type GoalOption = {
  id: GoalId
  icon: BrandIconName
  title: string
  detail: string
  badge?: string
  foxQuip: string
  /** Where in the application this goal leads. */
  realDestination: string
}

/**
 * The `id` also decides the tier of the clips and the place in the course. `resolveVideoPoolTier`
 * sends every level it doesn't name to the highest tier, so a new level needs a look there too.
 */
export type LevelOption = {
  id: LevelId
  /** How many of four are filled. */
  bars: number
  foxMood: FoxMood
  /**
   * The three lower levels start with both languages, the two upper ones with Japanese alone.
   */
  defaultSubtitleMode: SubtitleModeChoice
  /**
   * Goes from most help to least: the word first for a beginner, the contrast of real and clear
   * audio for the three middle levels, and the plain clip for the most advanced.
   */
  recommendedAudio: AudioSequenceChoice
  title: string
  foxQuip: string
}

/**
 * Pairs a complaint with its answer: `title` and `detail` describe the trouble, the two solution
 * lines what the application does about it. Unlike the other questions, this one allows several
 * choices at once.
 */
export type PainOption = {
  id: PainId
  icon: BrandIconName
  title: string
  detail: string
  solutionHeadline: string
  solutionSubline: string
}

/**
 * The number of words is itself the answer, so this option has no separate id.
 */
export type PaceOption = {
  words: DailyWords
  icon: BrandIconName
  /**
   * Thirty times `words`, written out by hand: 5 gives 150 and 20 gives 600. Nothing computes it,
   * so both numbers must be changed together.
   */
  thirtyDayWords: number
  title: string
  tag: string
  /** Only for show: the minutes that are stored come from `magicDailyWordsToMinutes`. */
  minutesLabel: string
  badge?: string
  foxQuip: string
}

/** A question has two options at least. */
type Options<Option> = [Option, Option, ...Option[]]

/**
 * The list must keep 'anime', the goal chosen by default, and 'zero', for which the runner fills
 * in the lowest level. The type only asks for two options, so the compiler wouldn't notice a
 * missing one.
 */
export function getGoalOptions(locale: string): Options<GoalOption> {
  // With the locale bound, `copy` takes the English text first and the Chinese second. Any locale
  // other than 'zh' gives English, and the Chinese may still be turned into traditional
  // characters.
  const copy = pickCopy.bind(null, locale)
  return [
    {
      id: 'anime',
      icon: 'clip.source',
      title: copy('Anime & dramas', '追番看剧，听懂原声'),
      detail: copy('Catch real slang without staring at subs', '听懂地道口语，不再死盯字幕'),
      badge: copy('Popular', '最热门'),
      foxQuip: copy(
        'Next episode, eyes off the English subs.',
        '下回追番，眼光不用锁在翻译条上了。',
      ),
      realDestination: copy('Clip Feed · YouTube', '短视频流 · YouTube'),
    },
    {
      id: 'travel',
      icon: 'media.play-circle',
      title: copy('Travel & real talks', '去日本旅行、日常交流'),
      detail: copy('Order ramen, ask directions naturally', '点单问路，自然开口聊天'),
      foxQuip: copy(
        'Order ramen without pointing at the menu.',
        '去日本点拉面问路，开口不用靠比划。',
      ),
      realDestination: copy('Tokyo Street · Basic', '东京实景 · 基础课'),
    },
    {
      id: 'jlpt',
      icon: 'course.theory',
      title: copy('Pass JLPT (N5 to N1)', '备考 JLPT（N5 到 N1）'),
      detail: copy('5 official decks, every word in real clips', '五套核心词书，每词配真原声'),
      foxQuip: copy(
        'Every JLPT word in real Japanese — zero dry lists.',
        'N5 到 N1 五套核心词书，每词配真原声。',
      ),
      realDestination: copy('JLPT N5–N1 · Recall', 'JLPT N5–N1 · 听音复习'),
    },
    {
      id: 'zero',
      icon: 'course.kana',
      title: copy('Start from zero', '从零系统起步'),
      detail: copy('38 kana lessons straight into real clips', '38 节假名微课顺接真实短片'),
      foxQuip: copy(
        'From your first あ to real clips — step by step.',
        '从第一个假名到听懂原声，一步步带你走。',
      ),
      realDestination: copy('38 Kana → Real Clips', '38 节假名 → 真实短片'),
    },
  ]
}

/**
 * Runs from the lowest level to the highest, and `bars` rises with it from 0 to 4. The runner
 * looks up 'nothing' while its module loads and asserts that it is found, so removing that id
 * would break the onboarding at its start, with no warning from the compiler.
 */
export function getLevelOptions(locale: string): Options<LevelOption> {
  const copy = pickCopy.bind(null, locale)
  return [
    {
      id: 'nothing',
      bars: 0,
      foxMood: 'wave',
      defaultSubtitleMode: 'bilingual',
      recommendedAudio: 'word_first',
      title: copy("I'm new to Japanese", '我是日语新手'),
      foxQuip: copy("No worries — we'll start from scratch.", '没关系，我们从头一步步来。'),
    },
    {
      id: 'words',
      bars: 1,
      foxMood: 'guide',
      defaultSubtitleMode: 'bilingual',
      recommendedAudio: 'contrast',
      title: copy('I know some common words', '我懂一些常用词'),
      foxQuip: copy("Great — let's jump into real clips.", '很好，马上从真实片段听起。'),
    },
    {
      id: 'basic_conversations',
      bars: 2,
      foxMood: 'tablet',
      defaultSubtitleMode: 'bilingual',
      recommendedAudio: 'contrast',
      title: copy('I can have basic conversations', '我能进行基本日常对话'),
      foxQuip: copy('Nice — straight to everyday talks.', '不错，直接练日常完整对话。'),
    },
    {
      id: 'various_topics',
      bars: 3,
      foxMood: 'headphones',
      defaultSubtitleMode: 'target',
      recommendedAudio: 'contrast',
      title: copy('I can talk about various topics', '我能讨论多种话题'),
      foxQuip: copy('Awesome — ready for natural speed.', '厉害，直接练常速自然口语。'),
    },
    {
      id: 'advanced',
      bars: 4,
      foxMood: 'listen',
      defaultSubtitleMode: 'target',
      recommendedAudio: 'clip',
      title: copy('I can discuss most topics in detail', '我能深入讨论大多数话题'),
      foxQuip: copy('Impressive — straight to native nuance.', '很强，直接冲地道原声和语感。'),
    },
  ]
}

/**
 * The ids must stay within `PainId`, and 'subtitles' has to remain, as it is the pain selected
 * from the start.
 */
export function getPainOptions(locale: string): Options<PainOption> {
  const copy = pickCopy.bind(null, locale)
  return [
    {
      id: 'subtitles',
      icon: 'clip.listening',
      title: copy('Lost without English subtitles', '关掉母语字幕就抓瞎'),
      detail: copy('Eyes stay glued to the translation', '眼睛总被翻译吸走，耳朵偷懒'),
      solutionHeadline: copy('English subs steal your attention.', '母语翻译会抢走耳朵注意力。'),
      solutionSubline: copy(
        'Switch to Japanese subtitles or none in one tap.',
        '一键切纯日文或盲听，练熟自动隐藏提示。',
      ),
    },
    {
      id: 'speed',
      icon: 'tab.feed',
      title: copy('Know words, lost at real speed', '词背过，听原声反应慢'),
      detail: copy('Flashcard audio feels too robotic', '词表单调朗读和真人口语差太远'),
      solutionHeadline: copy('One word, three real scenes.', '同一个词，听见三种真实口吻。'),
      solutionSubline: copy(
        'Swipe across real clips, or replay Real → Clear → Real.',
        '横滑多场景 + 听糊一键「原片→清晰→回听」。',
      ),
    },
    {
      id: 'structure',
      icon: 'course.kana',
      title: copy('Raw anime feels like noise', '生啃番剧太难，无从下手'),
      detail: copy('Too many unknown words too fast', '每三秒撞一堆生词，很快放弃'),
      solutionHeadline: copy('Raw shows take ~95% known words.', '顺畅啃生肉需认识约 95% 的词。'),
      solutionSubline: copy(
        'Bite-sized path unlocks the clips waiting ahead.',
        '课程路径一节节铺开，先铺词再听懂原片。',
      ),
    },
    {
      id: 'habit',
      icon: 'status.flame',
      title: copy('Drop off after day 4', '每次三五天就断档'),
      detail: copy('Reviews pile up like homework', '复习越积越多，打开像写作业'),
      solutionHeadline: copy('Short daily habits beat cramming.', '每天几分钟，胜过周末突击。'),
      solutionSubline: copy(
        'Clips return before you forget, with a daily limit.',
        '快忘时推回原片，两键复习，有上限不堆积。',
      ),
    },
  ]
}

/**
 * A pace must fit `DailyWords` and also the steps of `magicDailyWordsToMinutes`, which never gives
 * more than 20 minutes. The label and the stored value differ on purpose: 10 words show about 7
 * minutes but are stored as 10, and 15 show about 12 but are stored as 15.
 */
export function getPaceOptions(locale: string): Options<PaceOption> {
  const copy = pickCopy.bind(null, locale)
  return [
    {
      words: 5,
      icon: 'status.clock',
      thirtyDayWords: 150,
      title: copy('5 words/day', '每天 5 个词'),
      tag: copy('Easy win', '轻松起步'),
      minutesLabel: copy('~3 min / day', '约 3 分钟/天'),
      foxQuip: copy(
        'A tiny bit every day — just showing up is already winning.',
        '每天一点点，不断档就是胜利。',
      ),
    },
    {
      words: 10,
      icon: 'status.flame',
      thirtyDayWords: 300,
      title: copy('10 words/day', '每天 10 个词'),
      tag: copy('Just right', '刚刚好'),
      minutesLabel: copy('~7 min / day', '约 7 分钟/天'),
      badge: copy('Popular', '推荐'),
      foxQuip: copy(
        'Right in the sweet spot — steady progress without feeling like homework.',
        '刚刚好，不累不赶，一个月就能听出明显变化。',
      ),
    },
    {
      words: 15,
      icon: 'stat.spark',
      thirtyDayWords: 450,
      title: copy('15 words/day', '每天 15 个词'),
      tag: copy('Focused', '认真加把劲'),
      minutesLabel: copy('~12 min / day', '约 12 分钟/天'),
      foxQuip: copy(
        "Focused pace — you'll start catching whole phrases way sooner.",
        '认真上强度，很快就能成句听懂。',
      ),
    },
    {
      words: 20,
      icon: 'status.flame',
      thirtyDayWords: 600,
      title: copy('20 words/day', '每天 20 个词'),
      tag: copy('All in', '火力全开'),
      minutesLabel: copy('~18 min / day', '约 18 分钟/天'),
      foxQuip: copy(
        'Full throttle — built for a fast 30-day breakthrough.',
        '火力全开，短期冲突破就选这一档。',
      ),
    },
  ]
}
