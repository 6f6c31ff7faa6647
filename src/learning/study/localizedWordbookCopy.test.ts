/*
 * Checks which title wins for a language tag: the exact tag first, then its fallbacks, then the
 * stored title.
 */
import { expect, it } from 'vitest'
import { localizedWordbookCopy } from './localizedWordbookCopy'

const translations = {
  en: { title: 'Travel', description: 'On the way' },
  'zh-Hant': { title: '旅行', description: ' ' },
  fr: { title: ' ' },
}

// "fr-CA" tries fr-CA, fr and en; the French title is blank, so "Travel" wins. "zh" tries zh and
// zh-CN, finds neither and keeps the stored title.
it.each([
  { language: 'zh-TW', title: '旅行', why: 'Taiwan reads Traditional Chinese' },
  { language: 'zh', title: '旅游', why: 'Chinese readers never get English' },
  { language: 'en-GB', title: 'Travel', why: 'English is English' },
  { language: 'fr-CA', title: 'Travel', why: 'a blank translation is none' },
  { language: undefined, title: '旅游', why: 'nobody asked for a translation' },
])('calls a wordbook $title in $language: $why', ({ language, title }) => {
  const stored = { title: '旅游', translations: JSON.stringify(translations) }
  expect(localizedWordbookCopy(stored, language).title).toBe(title)
})

it('keeps what was stored when its translations make no sense', () => {
  const stored = { title: '旅游', description: '路上', translations: '[' }
  expect(localizedWordbookCopy(stored, 'en')).toEqual({ title: '旅游', description: '路上' })
})
