import { zhHant } from './zhHant.ts'

/** Keys that carry a context, which the learner doesn't see, and the analysis's own Japanese terms. */
const DIFFERENT = {
  周一: '一',
  周二: '二',
  周三: '三',
  周四: '四',
  周五: '五',
  周六: '六',
  周日: '日',
  新内容已就绪: '新内容已就绪 · 点击重启',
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
