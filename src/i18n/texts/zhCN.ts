import { zhHant } from './zhHant.ts'

/**
 * Keys that carry a context, which the learner doesn't see, the analysis's own Japanese terms, and what
 * wouldn't be true: the streak takes the whole goal, and its reminder comes only without the daily one.
 */
const DIFFERENT = {
  周一: '一',
  周二: '二',
  周三: '三',
  周四: '四',
  周五: '五',
  周六: '六',
  周日: '日',
  新内容已就绪: '新内容已就绪 · 点击重启',
  '当日未打卡时 22:00 提醒': '关闭每日复习提醒时，22:00 提醒',
  '刷 1 条片段即可保住连胜。': '完成今日目标，连胜就能继续。',
  '字幕模式·字幕': '字幕',
  '标准音对照·关闭': '关闭',
  '我的·收藏': '收藏',
  '待复 {{count}}': '7 天内待复 {{count}}',
  '复习阶梯·初识': '初识',
  '复习阶梯·巩固': '巩固',
  '复习阶梯·稳固': '稳固',
  '复习阶梯·已掌握': '已掌握',
  代名詞: '代词',
  数詞: '数词',
  形容動詞五感: '形容动词',
  接頭辞: '接头词',
  接尾辞: '接尾词',
  感嘆詞: '惯用语',
}

/** Simplified Chinese: nearly every source text shows as it is. */
export const zhCN: Readonly<Record<string, string>> = {
  ...Object.fromEntries(Object.keys(zhHant).map((text) => [text, text])),
  ...DIFFERENT,
}
