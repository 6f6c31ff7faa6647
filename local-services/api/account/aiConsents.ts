/*
 * Remembers which version of the AI disclosure an account agreed to and tells whether that is the
 * one required now. One column of `accounts` holds it all: a version stands for consent, null for
 * none. The comparison is made at each read, so a new version in the settings ends older consents
 * without a write.
 */
import type { Language } from '../../content/Content.ts'
import type { Database } from '../../database.ts'
import { problem } from '../../http/errors.ts'
import type { AppSettings } from '../appSettings.ts'

/**
 * The type demands both texts for each language. Changing a text alone leaves old consents valid;
 * only `aiConsentVersion` decides.
 */
const DISCLOSURE: Record<Language, { consent: string; withdrawal: string }> = {
  en: {
    consent:
      'To explain a word or a sentence, the text you ask about is sent to our server and may be passed to an AI model. Answers can be wrong. You can withdraw your consent in the settings at any time.',
    withdrawal:
      'Nothing more will be passed to an AI model. The dictionary and all your learning stay as they are.',
  },
  'zh-CN': {
    consent:
      '为了讲解词语或句子，你询问的文字会发送到我们的服务器，并可能交给 AI 模型处理。回答可能有误。你可以随时在设置中撤回同意。',
    withdrawal: '撤回后，不会再有内容交给 AI 模型处理。词典和你的学习记录不受影响。',
  },
  'zh-Hant': {
    consent:
      '為了講解詞語或句子，你詢問的文字會傳送到我們的伺服器，並可能交給 AI 模型處理。回答可能有誤。你可以隨時在設定中撤回同意。',
    withdrawal: '撤回後，不會再有內容交給 AI 模型處理。辭典和你的學習紀錄不受影響。',
  },
}

export type AiConsents = ReturnType<typeof createAiConsents>

/** A consent holds for the version of the text that was agreed to. */
export function createAiConsents(database: Database, settings: AppSettings) {
  const agreedVersion = database
    .prepare<[string], string | null>('SELECT ai_consent_version FROM accounts WHERE id = ?')
    .pluck()
  const save = database.prepare('UPDATE accounts SET ai_consent_version = ? WHERE id = ?')

  return {
    // An account that agreed to '1' is no longer accepted once '2' is required.
    of: (accountId: string) => ({
      requiredVersion: settings.aiConsentVersion,
      accepted: agreedVersion.get(accountId) === settings.aiConsentVersion,
      disclosure: DISCLOSURE,
    }),

    record(accountId: string, { version, accepted }: { version: string; accepted: boolean }): void {
      // Only agreeing needs the current version. A withdrawal goes through with any version and
      // stores null.
      if (accepted && version !== settings.aiConsentVersion) {
        throw problem(409, 'CONSENT_VERSION_CHANGED', 'There is a newer text to agree to.')
      }
      save.run(accepted ? version : null, accountId)
    },
  }
}
