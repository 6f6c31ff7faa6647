import { beforeEach, describe, expect, it, vi } from 'vitest'
import {
  AVAILABLE_INTERFACE_LANGUAGES,
  bundledContent,
  INTERFACE_LANGUAGES,
  registerLanguageOptions,
  resolveInterfaceLanguage,
  subscribeLanguageOptions,
  supportedUiLanguage,
} from './languages'

const ko = { languageTag: 'ko', displayName: '한국어' }

beforeEach(() => registerLanguageOptions([]))

describe('a language tag', () => {
  it.each([
    { tags: ['en', 'EN', 'en-GB', 'en-Latn-US'], supported: 'en', resolved: 'en' },
    { tags: ['zh', 'zh-SG', 'zh-Hans-CN', 'zh-Hans-HK'], supported: 'zh-CN', resolved: 'zh-CN' },
    { tags: ['zh-TW', 'zh-HK', 'zh-MO', 'zh-Hant-CN'], supported: 'zh-Hant', resolved: 'zh-Hant' },
    { tags: ['ja-JP', 'yue-Hant-HK', 'zh_TW', 'english', ''], supported: null, resolved: 'en' },
  ])('$tags speak of $supported', ({ tags, supported, resolved }) => {
    for (const tag of tags) {
      expect([tag, supportedUiLanguage(tag), resolveInterfaceLanguage(tag)]).toEqual([
        tag,
        supported,
        resolved,
      ])
    }
  })

  it('is taken as it is once the server offers it, and only exactly so', () => {
    registerLanguageOptions([ko])
    expect(resolveInterfaceLanguage('ko')).toBe('ko')
    expect(resolveInterfaceLanguage('ko-KR')).toBe('en')
  })
})

describe('languages that the server offers', () => {
  it('come after the built-in ones, replace the last offer and are announced once', () => {
    const subscriber = vi.fn()
    const unsubscribe = subscribeLanguageOptions(subscriber)
    registerLanguageOptions([ko])
    registerLanguageOptions([{ ...ko }])
    expect(subscriber).toHaveBeenCalledTimes(1)
    expect(AVAILABLE_INTERFACE_LANGUAGES).toEqual([...INTERFACE_LANGUAGES, ko])
    registerLanguageOptions([{ languageTag: 'en', displayName: 'Plain English' }])
    expect(AVAILABLE_INTERFACE_LANGUAGES.map((option) => option.displayName)).toEqual([
      'Plain English',
      '简体中文',
      '繁體中文',
    ])
    unsubscribe()
    registerLanguageOptions([])
    expect(subscriber).toHaveBeenCalledTimes(2)
  })

  it('are left out when their tag or name is no good', () => {
    const broken = ['zh_TW', 'x', 'en-'].map((languageTag) => ({
      languageTag,
      displayName: 'Broken',
    }))
    registerLanguageOptions([...broken, { languageTag: 'ko', displayName: '' }])
    expect(AVAILABLE_INTERFACE_LANGUAGES).toEqual(INTERFACE_LANGUAGES)
  })
})

it('shows English content to every language without a text of its own', () => {
  const content = { en: 'Hello', 'zh-CN': '你好', 'zh-Hant': '您好' }
  expect(['zh-CN', 'zh-Hant', 'zh-TW', 'ko'].map((tag) => bundledContent(content, tag))).toEqual([
    '你好',
    '您好',
    'Hello',
    'Hello',
  ])
})
