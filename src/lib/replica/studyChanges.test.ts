/*
 * Checks what subscribers hear of published changes, with one listener for the whole module whose
 * record is emptied before each test.
 */
import { beforeEach, expect, it } from 'vitest'
import {
  batchStudyContent,
  publishStudyChange,
  subscribeStudyChanges,
  type StudyChange,
} from './studyChanges'

const heard: StudyChange[] = []
subscribeStudyChanges((change) => void heard.push(change))
beforeEach(() => void heard.splice(0))

const content = (language: string): StudyChange => ({
  kind: 'content',
  language,
  identityIds: ['a'],
})

it('drops a change that names no word, unless it is about everything', () => {
  publishStudyChange({ kind: 'saved', identityIds: [] })
  publishStudyChange({ kind: 'scope' })
  expect(heard).toEqual([{ kind: 'scope' }])
})

it('tells of a batch once, when the outermost has ended, even by a failure', async () => {
  const saved: StudyChange = { kind: 'saved', language: 'zh-CN', identityIds: ['a'] }
  const failing = batchStudyContent('zh-CN', async () => {
    await batchStudyContent('zh-CN', async () => publishStudyChange(content('zh-CN')))
    publishStudyChange(content('en'))
    publishStudyChange(saved)
    throw new Error('half way')
  })
  await expect(failing).rejects.toThrow('half way')
  // The inner batch only lowers the depth from 2 to 1, so its change waits for the outer one.
  // Another language and the kind `saved` pass straight through, and the failure still releases
  // the one `scope` change.
  expect(heard).toEqual([content('en'), saved, { kind: 'scope', language: 'zh-CN' }])
  await batchStudyContent('zh-CN', async () => {})
  // A batch in which nothing changed adds nothing to the three.
  expect(heard).toHaveLength(3)
})
