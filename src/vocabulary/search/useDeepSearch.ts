import { useEffect, useRef, useState } from 'react'
import { interfaceLanguage, t } from '@/i18n/translator'
import { prepareLazyPronunciations } from '@/media/speech/lazyPronunciations'
import { streamDeepDictionarySearchV2 } from './dictionarySearchV2'
import type { AiResult, DeepSearchEvent, DictionarySuggestHit } from './searchResults'

export type DeepSearchState = Readonly<{
  /** The trimmed text that it belongs to. */
  query: string
  status: 'idle' | 'running' | 'complete' | 'failed'
  stageLabel: string | null
  relatedHits: readonly DictionarySuggestHit[]
  aiResult: AiResult | null
  /** Why the AI stage was withheld. */
  aiGated: { reason: string } | null
  aiError: string | null
}>

const RELATED_WORDS = 20
const COMPLETE = { status: 'complete', stageLabel: null } as const

export function emptyDeepSearchState(query = ''): DeepSearchState {
  return {
    query,
    status: 'idle',
    stageLabel: null,
    relatedHits: [],
    aiResult: null,
    aiGated: null,
    aiError: null,
  }
}

export const isDeepSearchShown = (deep: DeepSearchState, text: string): boolean =>
  deep.status !== 'idle' && deep.query === text.trim()

/** One deep search at a time. What an aborted one still sends changes nothing. */
export function useDeepSearch() {
  const [state, setState] = useState(() => emptyDeepSearchState())
  const running = useRef<AbortController | null>(null)
  useEffect(() => () => running.current?.abort(), [])

  const reset = (typed = '') => {
    running.current?.abort()
    setState(emptyDeepSearchState(typed.trim()))
  }
  const run = async (typed: string) => {
    const text = typed.trim()
    if (text === '') return
    reset(text)
    const { signal } = (running.current = new AbortController())
    const apply = (change: Partial<DeepSearchState>) => {
      if (!signal.aborted) setState((now) => ({ ...now, ...change }))
    }
    const onEvent = (event: DeepSearchEvent) => {
      if (event.event === 'ai_done' && !signal.aborted) preparePronunciations(event.data)
      apply(changeOf(event))
    }
    apply({ status: 'running', stageLabel: t('正在分析语境与语义…') })
    try {
      const request = {
        text,
        supportLanguage: interfaceLanguage(),
        targetLanguage: 'ja',
        count: RELATED_WORDS,
      }
      await streamDeepDictionarySearchV2(request, onEvent, signal)
      apply(COMPLETE)
    } catch {
      apply({ status: 'failed', stageLabel: null, aiError: t('AI 深度解析暂时不可用，请重试。') })
    }
  }
  return { state, run, reset }
}

function changeOf({ event, data }: DeepSearchEvent): Partial<DeepSearchState> {
  switch (event) {
    case 'stage':
      return { stageLabel: data.label }
    case 'semantic':
      return { relatedHits: data.related }
    case 'ai_done':
      return { aiResult: data, aiGated: null, aiError: null }
    case 'ai_gated':
      return { aiGated: data, stageLabel: null }
    case 'stage_error':
      return data.stage === 'semantic' ? {} : { aiError: data.message }
    case 'done':
      return COMPLETE
    default:
      return {}
  }
}

/** Ahead of a press, so that the cards speak without a wait. */
function preparePronunciations({ terms, expressions }: AiResult): void {
  const requests = [
    ...terms.map(({ headword, reading, pitchAccent }) => ({
      text: headword,
      reading,
      pitchAccent,
    })),
    ...expressions.map(({ expression, reading }) => ({ text: expression, reading })),
  ].map((request) => ({ ...request, reading: request.reading?.trim() || undefined }))
  prepareLazyPronunciations(requests).catch(() => {})
}
