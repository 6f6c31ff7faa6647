// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { setPreferredLocales } from '@/platform/localization/index.node'
import { registerLanguageOptions } from './languages'
import {
  changeInterfaceLanguage,
  deviceInterfaceLanguage,
  formatDate,
  installPublishedMessages,
  interfaceLanguage,
  joinGlosses,
  setInterfaceLanguage,
  t,
  translateKnown,
  useInterfaceLanguage,
  useTranslation,
  type SourceText,
} from './translator'

beforeEach(() => {
  registerLanguageOptions([])
  setInterfaceLanguage('zh-CN')
})

describe('a text', () => {
  it.each([
    { language: 'en', count: 1, text: '1 word', why: 'one is singular in English' },
    { language: 'en', count: 0, text: '0 words', why: 'nothing is plural' },
    { language: 'en', count: 12345, text: '12,345 words', why: 'numbers are grouped' },
    { language: 'en', count: '1', text: '1 words', why: 'a count given as text selects nothing' },
    { language: 'zh-CN', count: 1, text: '1 词', why: 'Chinese has one form' },
    { language: 'zh-Hant', count: 12345, text: '12,345 個單字', why: 'so has Traditional Chinese' },
  ])('in $language with count $count: $why', ({ language, count, text }) => {
    setInterfaceLanguage(language)
    expect(t('{{count}} 词', { count })).toBe(text)
  })

  /** The server may publish texts that our tables lack. */
  const unknown = (text: string) => text as SourceText

  it('that no table has comes back as it is, braces and all', () => {
    setInterfaceLanguage('en')
    expect(t(unknown('没有这句 {{word}}'), { word: '猫' })).toBe('没有这句 {{word}}')
    expect(t(unknown('constructor'))).toBe('constructor')
  })

  it('takes inserted values literally', () => {
    expect(t('朗读 {{word}}', { word: "$& {{word}} <b>'" })).toBe("朗读 $& {{word}} <b>'")
  })

  it('falls back from Traditional to Simplified Chinese, and from any other language to English', () => {
    installPublishedMessages('zh-CN', { 只有简体: '只有简体字' })
    setInterfaceLanguage('zh-Hant')
    expect(t(unknown('只有简体'))).toBe('只有简体字')
    registerLanguageOptions([{ languageTag: 'ko', displayName: '한국어' }])
    installPublishedMessages('ko', { 取消: '취소' })
    setInterfaceLanguage('ko')
    expect([t('取消'), t('重试')]).toEqual(['취소', 'Retry'])
  })

  it('that arrives as data is translated only when it is ours', () => {
    expect(translateKnown('认识平假名', 'en-GB')).toBe('Get to know hiragana')
    expect(translateKnown('我的旅行词本', 'en')).toBe('我的旅行词本')
  })

  it('is formatted even for a language tag that the formatters refuse', () => {
    registerLanguageOptions([{ languageTag: 'ko-a1b', displayName: 'Test' }])
    setInterfaceLanguage('ko-a1b')
    expect(t('{{count}} 词', { count: 1234 })).toBe('1,234 words')
    expect(formatDate(Date.UTC(2024, 4, 1), { timeZone: 'UTC' })).toBe('5/1/2024')
  })
})

it('makes each format once, but follows a device to another time zone', () => {
  onTestFinished(() => void vi.unstubAllEnvs())
  const made = vi.spyOn(Intl, 'DateTimeFormat')
  const lateEvening = Date.UTC(2024, 4, 1, 23)
  const days = [1, 2, 3].map(() => formatDate(lateEvening, { day: 'numeric', timeZone: 'UTC' }))
  expect(days).toEqual(['1日', '1日', '1日'])
  expect(made).toHaveBeenCalledOnce()
  vi.stubEnv('TZ', 'UTC')
  expect(formatDate(lateEvening)).toBe('2024/5/1')
  vi.stubEnv('TZ', 'Asia/Tokyo')
  expect(formatDate(lateEvening)).toBe('2024/5/2')
})

it('joins glosses the way the language writes lists', () => {
  expect(joinGlosses(['猫', '猫咪'], 'zh-TW')).toBe('猫；猫咪')
  expect(joinGlosses(['cat', 'kitty'], 'en')).toBe('cat; kitty')
})

it.each([
  { locales: ['ja-JP', 'zh-TW', 'en-US'], language: 'zh-Hant' },
  { locales: ['ja-JP'], language: 'en' },
  { locales: ['zh_TW', 'zh-CN'], language: 'zh-CN' },
])('starts in $language on a device set to $locales', ({ locales, language }) => {
  setPreferredLocales(locales)
  expect(deviceInterfaceLanguage()).toBe(language)
})

describe('a chosen language', () => {
  it('shows only once it is saved, whatever is reported meanwhile', async () => {
    const save = Promise.withResolvers<void>()
    const change = changeInterfaceLanguage('en', () => save.promise)
    setInterfaceLanguage('zh-Hant')
    expect(interfaceLanguage()).toBe('zh-CN')
    await expect(changeInterfaceLanguage('zh-Hant', async () => {})).rejects.toThrow('正在保存…')
    save.resolve()
    await change
    expect(interfaceLanguage()).toBe('en')
  })

  it('that can’t be saved gives way to the last one reported', async () => {
    const failure = new Error('disk full')
    const change = changeInterfaceLanguage('en', async () => {
      setInterfaceLanguage('en')
      setInterfaceLanguage('zh-TW')
      throw failure
    })
    await expect(change).rejects.toBe(failure)
    expect(interfaceLanguage()).toBe('zh-Hant')
    await changeInterfaceLanguage('en', async () => {})
    expect(interfaceLanguage()).toBe('en')
  })
})

it('draws screens again for a new language, and for new texts only those that show texts', () => {
  const language = vi.fn(useInterfaceLanguage)
  const texts = vi.fn(useTranslation)
  const shown = renderHook(() => language())
  renderHook(() => texts())
  act(() => setInterfaceLanguage('en'))
  expect(shown.result.current).toBe('en')
  const draws = () => [language.mock.calls.length, texts.mock.calls.length]
  expect(draws()).toEqual([2, 2])
  act(() => installPublishedMessages('en', { 重试: 'Once more' }))
  expect(t('重试')).toBe('Once more')
  act(() => installPublishedMessages('en', { 重试: 'Once more' }))
  act(() => installPublishedMessages('zh-Hant', { 重试: '再來一次' }))
  expect(draws()).toEqual([2, 3])
})
