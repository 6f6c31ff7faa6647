import type { PathSection } from '@/course/model/courseDirectory'
import { t, type SourceText } from '@/i18n/translator'

/** What a learner can do after a chapter, as source texts by the chapter's id. */
export const CHAPTER_TASK_TITLES: ReadonlyMap<string, SourceText> = new Map([
  ['mivelo:alphabet:hiragana', '认识平假名'],
  ['mivelo:alphabet:katakana', '认识片假名'],
  ['mivelo:lesson:cd4e09115f92d0a23645916ffd6b85a6', '打招呼与介绍家人'],
  ['mivelo:lesson:ba4412fa969a92ce8a62dca057152bf8', '介绍国籍与喜好'],
  ['mivelo:lesson:8f5178521a82a8c3d43dbe4616e0dcce', '指认和谈论动物'],
  ['mivelo:lesson:66a9dcade030c766806a8209cb423992', '表达去向与返回'],
  ['mivelo:lesson:ed57ed917683cbe73a5393b8ed98bdc6', '说明出行方式'],
  ['mivelo:test:5b94a7ab828510e7ea05d9587dd7a8f4', '检验本阶段所学'],
  ['mivelo:lesson:a6ad8d5362d9b4351393aacc2d6fb182', '谈论运动与喜好'],
  ['mivelo:lesson:fba0f3f473a12c1f4cd84996fe8b1634', '说明工具与语言'],
  ['mivelo:lesson:5f3444569fe3e9809e823fa982862b12', '描述身体与外貌'],
  ['mivelo:lesson:a2a744ffa5a9c13d0df80d7a5d7dacc4', '描述身体与外貌'],
  ['mivelo:lesson:8068df6d1b3994ff5092ef1e3cbc2315', '描述物品的颜色'],
  ['mivelo:lesson:bbbbfa2e723f303ce8c618a7c5596000', '描述食物的味道'],
  ['mivelo:lesson:81e15b8b62dd999425ca9253a298fd5a', '礼貌地描述动作'],
  ['mivelo:lesson:915bac192136417bcdda1ed14f48b77a', '表达想要与想做'],
  ['mivelo:lesson:91e611e26a372bd7e86804ecb05ba01e', '表达让步与坚持'],
  ['mivelo:lesson:4bcaaeb33feb01bd9c7d3ddf17880cad', '询问办法与建议'],
  ['mivelo:layout-video:cards', '体验视频练习'],
])

/** The units of a chapter share its task. A chapter without one goes by its own title. */
export function chapterTaskTitle({ id, title }: Pick<PathSection, 'id' | 'title'>): string {
  const task = CHAPTER_TASK_TITLES.get(id) ?? CHAPTER_TASK_TITLES.get(id.replace(/:unit:\d+$/, ''))
  return task ? t(task) : title
}
