/*
 * Sends a text block followed by a video block through `assessmentPrompt`. The columns are the
 * text, what stays in the prompt and what moves to the explanation. The video has to stay in the
 * prompt, and an empty part must give no text block.
 */
import { expect, it } from 'vitest'
import { assessmentPrompt } from './assessmentPrompt'
import { text, videoBlock } from './cards.fixture'

it.each([
  ['「これ」表示近处的东西。请选择答案。', '请选择答案。', '「これ」表示近处的东西。'],
  ['ほん读作什么？', 'ほん读作什么？', ''],
  ['靠近听话人时用それ，选出答案', '选出答案', '靠近听话人时用それ，'],
  ['桌子上的是ほん', '桌子上的是ほん', ''],
  ['我们已经说过ほん是书', '我们已经说过ほん是书', ''],
  ['ほん是', 'ほん是', ''],
  ['请听ほん的意思是书', '请听ほん的意思是书', ''],
])('cuts "%s" into "%s" and "%s"', (all, asking, explaining) => {
  const { prompt, explanation } = assessmentPrompt([text(all), videoBlock(['v'])])
  expect(prompt).toEqual([...(asking ? [text(asking)] : []), videoBlock(['v'])])
  expect(explanation).toEqual(explaining ? [text(explaining)] : [])
})
