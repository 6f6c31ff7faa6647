import { isRecord } from '@/lib/valueChecks'

/** Texts of the server by language, under the keys that it wrote ("zh-CN", "en", "default"). */
export type LocalizedUpdateCopy = Readonly<Record<string, string>>

export function parseLocalizedCopy(value: unknown): LocalizedUpdateCopy {
  const texts = typeof value === 'string' ? { default: value } : value
  if (!isRecord(texts)) return {}
  return Object.fromEntries(
    Object.entries(texts).flatMap(([key, text]) => {
      const trimmed = typeof text === 'string' ? text.trim() : ''
      return trimmed ? [[key, trimmed]] : []
    }),
  )
}

/** The text nearest to the learner's language. Any text is better than none. */
export function resolveLocalizedUpdateCopy(
  copy: LocalizedUpdateCopy | undefined,
  languageTag: string,
): string | undefined {
  if (!copy) return undefined
  const tag = languageTag.trim()
  const lower = tag.toLowerCase()
  const candidates = [tag, lower]
  if (tag.includes('-')) candidates.push(tag.split('-')[0]!, lower.split('-')[0]!)
  if (/^zh-(hant|tw|hk)/.test(lower)) candidates.push('zh-Hant', 'zh-TW', 'zh-CN', 'zh')
  else if (lower.startsWith('zh')) candidates.push('zh-CN', 'zh')
  candidates.push('default', 'en', 'zh-CN', 'zh')
  const texts = [...candidates.map((key) => copy[key]), ...Object.values(copy)]
  return texts.find((text) => typeof text === 'string' && text.trim())?.trim()
}
