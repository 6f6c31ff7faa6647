import { expect, it } from 'vitest'
import { tableProblems, textsInCode, textsPastTranslator } from './check-texts.ts'

it.each([
  { code: `t('重试')`, texts: ['重试'], why: 'a plain call' },
  {
    code: `t(busy ? '保存中' : '保存', { count })`,
    texts: ['保存中', '保存'],
    why: 'either text can be shown',
  },
  {
    code: `t(mode === 'signUp' ? '注册' : '登录')`,
    texts: ['注册', '登录'],
    why: 'a compared word is no text',
  },
  {
    code: `t('{{title}}', { title: '片段' })`,
    texts: ['{{title}}'],
    why: 'a variable is no source text',
  },
  {
    code: `errorMessage(fail(1, 2), '请稍后重试。')`,
    texts: ['请稍后重试。'],
    why: 'the fallback wording',
  },
  { code: `throw new LocalizedError('重试')`, texts: ['重试'], why: 'errors carry keys' },
  { code: `format('重试'); api.t('取消')`, texts: [], why: 'other functions' },
])('finds $texts: $why', ({ code, texts }) => {
  expect(textsInCode(code)).toEqual(texts)
})

it('finds Chinese that is drawn in every language, and leaves Japanese alone', () => {
  const drawing = `<Row label="保存" target="食べた" value={t('重试')}>
    继续 <Text>{t('取消')}</Text>
  </Row>`
  expect(textsPastTranslator(drawing)).toEqual(['保存', '继续'])
})

it('reports a missing row, a stray row and a lost placeholder, and accepts a plural row', () => {
  const source = { 重试: '重试', '{{count}} 词': '{{count}} 词', 关闭: '关闭' }
  const table = {
    重试: 'Retry',
    '{{count}} 词': 'words',
    '{{count}} 词_one': '{{count}} word',
    开: 'Open',
  }
  expect(tableProblems(source, 'en', table)).toEqual([
    'en lacks "关闭"',
    'en has other placeholders than its key: "{{count}} 词"',
    'en has "开", which no other table has',
  ])
})
