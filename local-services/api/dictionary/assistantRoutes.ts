/*
 * Answers one search route in two modes. `suggest` returns a page of hits with a guess at what
 * kind of text was typed, while `deep` returns event frames with related words and then either an
 * answer or the reason why there is none. Both work on the text that `readSearch` has checked and
 * trimmed, and both wait for the dictionary to finish loading, since a search sees just the
 * shelves added so far.
 */
import { dictionaryQuery } from '../../../src/dictionary/text/dictionarySearch.ts'
import { DICTIONARY_SEARCH_LIMITS } from '../../../src/dictionary/text/searchLimits.ts'
import type { Sessions } from '../../auth/sessions.ts'
import type { Language, Translated } from '../../content/Content.ts'
import { type JsonRecord, readRecord } from '../../http/call.ts'
import { invalid } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import type { AiConsents } from '../account/aiConsents.ts'
import type { AppSettings } from '../appSettings.ts'
import { readInteger, readLanguage } from '../requests.ts'
import type { Dictionary, Hit } from './dictionary.ts'
import { wordsInText } from './wordsInText.ts'

const { maxQueryUtf16, maxAnalysisUtf16, maxPageSize } = DICTIONARY_SEARCH_LIMITS
const QUESTION =
  /^(what|how|why|when|which|is|does|can) .+ |(什么|什麼|怎么|怎麼|区别|區別)|\S \S.*\?$|[か吗嗎][?？]$/i
/**
 * One sign is enough: a full stop or exclamation mark, four words between blanks, or eight
 * characters in a row outside ASCII.
 */
const SENTENCE = /[。！!]|\S+ \S+ \S+ \S|\P{ASCII}{8}/u

const LOOKING_UP: Translated = {
  en: 'Looking for related words…',
  'zh-CN': '正在查找相关词语…',
  'zh-Hant': '正在尋找相關詞語…',
}

type Services = {
  sessions: Sessions
  dictionary: Dictionary
  consents: AiConsents
  settings: AppSettings
}
type Search = { text: string; language: Language; count: number; offset: number }

/** The assistant's search. These services have a dictionary and no model, and say so. */
export function assistantRoutes({ sessions, dictionary, consents, settings }: Services) {
  function find({ text, language }: Search): Hit[] {
    // `readSearch` admits text up to `maxAnalysisUtf16`, so text over `maxQueryUtf16` can get here
    // and has no hits instead of an error.
    return text.length > maxQueryUtf16 ? [] : dictionary.search(dictionaryQuery(text), language)
  }

  function suggest(search: Search) {
    const { text, count, offset } = search
    const found = find(search)
    const [best] = found
    const intent = best
      ? 'word'
      : QUESTION.test(text)
        ? 'question'
        : SENTENCE.test(text)
          ? 'sentence'
          : 'word'
    return {
      hits: found.slice(offset, offset + count).map(suggestion),
      total: found.length,
      intent,
      deepSearchRecommended: intent !== 'word',
      canDeepSearch: text !== '',
      queryBanner: best?.kind === 'inflection' ? { from: text, to: best.entry().word } : undefined,
    }
  }

  function deepSearch(search: Search, accountId: string): [event: string, data: object][] {
    const { text, language, count } = search
    const found = [...wordsInText(dictionary, text, language), ...find(search).slice(0, count)]
    // An id found both ways is listed once, at its first place. The words of the sentence stand
    // before the search hits, so the cut to `count` drops the latter first.
    const related = new Map(found.map(suggestion).map((hit) => [hit.id, hit]))
    const { accepted } = consents.of(accountId)
    // Consent is asked first: without it the configured answer is withheld and the reason is
    // `consent_required`, even if an answer is set.
    const answer = accepted ? settings.deepSearchAnswer : null
    const reason = accepted ? 'model_unavailable' : 'consent_required'
    return [
      ['stage', { label: LOOKING_UP[language] }],
      ['semantic', { related: [...related.values()].slice(0, count) }],
      answer ? ['ai_done', answer] : ['ai_gated', { reason }],
      ['done', {}],
    ]
  }

  return [
    route('POST', '/v2/dictionary/search', async (call) => {
      const { accountId } = sessions.signedIn(call)
      const body = await readRecord(call)
      const search = readSearch(body)
      await dictionary.whenComplete()
      if (body.mode === 'suggest') return { json: suggest(search) }
      if (body.mode !== 'deep') throw invalid('"mode" is "suggest" or "deep".')
      // A blank line ends each frame. `JSON.stringify` escapes line breaks inside strings, so the
      // data stays on its one line.
      const frames = deepSearch(search, accountId).map(
        ([event, data]) => `event: ${event}\ndata: ${JSON.stringify(data)}\n\n`,
      )
      return { text: frames.join(''), headers: { 'content-type': 'text/event-stream' } }
    }),
  ]
}

function readSearch({ text, supportLanguage, count = 20, offset = 0 }: JsonRecord): Search {
  // The length is checked before trimming, so blanks at the ends count towards the limit.
  if (typeof text !== 'string' || text.length > maxAnalysisUtf16) {
    throw invalid(`"text" has at most ${maxAnalysisUtf16} characters.`)
  }
  return {
    text: text.trim(),
    language: readLanguage(supportLanguage),
    count: readInteger('count', count, [1, maxPageSize]),
    offset: readInteger('offset', offset, [0, Number.MAX_SAFE_INTEGER]),
  }
}

function suggestion(hit: Hit) {
  const { id, authorityKey, word, reading, gloss, senses } = hit.entry()
  const pos = senses[0]?.parts_of_speech ?? []
  return { id, authorityKey, headword: word, reading, primaryGloss: gloss ?? '', pos }
}
