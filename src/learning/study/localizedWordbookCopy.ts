import { translateKnown } from '@/i18n/translator'
import { parseJson } from '@/lib/ids/publicIds'
import { asRecord, isWritten } from '@/lib/valueChecks'

export type WordbookCopy = { title: string; description?: string }

type Wordbook = {
  title: string
  description?: string | null
  /** By language tag; JSON text as it was stored, or parsed already. */
  translations?: unknown
}

/** What a wordbook is called in the learner's language, as far as somebody has translated it. */
export function localizedWordbookCopy(
  { title, description, translations }: Wordbook,
  supportLanguage?: string,
): WordbookCopy {
  const byLanguage = recordOf(translations)
  const copies = languagesToTry(supportLanguage).map((tag) => recordOf(byLanguage[tag]))
  const translated = (field: keyof WordbookCopy) =>
    copies
      .map((copy) => copy[field])
      .find(isWritten)
      ?.trim()
  return {
    title: translated('title') ?? translateKnown(title),
    description: translated('description') ?? (isWritten(description) ? description : undefined),
  }
}

function languagesToTry(supportLanguage = ''): string[] {
  const tag = supportLanguage.trim()
  if (!tag) return []
  const isChinese = /^zh(-|$)/i.test(tag)
  if (isChinese) return [tag, /^zh-(hant|tw|hk|mo)(-|$)/i.test(tag) ? 'zh-Hant' : 'zh-CN']
  return [tag, /^en(-|$)/i.test(tag) ? 'en' : tag.split('-')[0]!, 'en']
}

function recordOf(value: unknown): Record<string, unknown> {
  return asRecord(typeof value === 'string' ? parseJson(value) : value)
}
