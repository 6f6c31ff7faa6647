import { useEffect, useState } from 'react'
import { Keyboard } from 'react-native'
import { useOptionalUnifiedAssistant } from '@/assistant/UnifiedAssistantProvider'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { errorText } from '@/lib/errors/errorText'
import { debugFail } from '@/lib/telemetry/debugLog'
import type { WordSpeech } from '@/media/speech/useWordSpeech'
import type { DictionarySuggestResult } from './searchResults'
import type * as PanelModule from './DictionaryDeepSearchPanel'
import { shouldRecommendDeepSearch, wordOfHit, wordOfToken } from './dictionarySuggest'
import type { DeepSearchState } from './useDeepSearch'

type DeepSearchPanelControllerProps = {
  query: string
  suggest: DictionarySuggestResult | null
  deep: DeepSearchState
  speech: WordSpeech
  /** Searches for the text as it is when this is called. */
  onRun: () => void
  onOpenWord: (word: StudyWord) => void
}

export function DeepSearchPanelController({
  speech,
  onRun,
  onOpenWord,
  ...search
}: DeepSearchPanelControllerProps) {
  const assistant = useOptionalUnifiedAssistant()
  const loaded = usePanelModule()
  if (!loaded) return null
  const requestConsent = async () => {
    if (await assistant?.requestAiConsent().catch(() => false)) onRun()
  }
  return (
    <loaded.DictionaryDeepSearchPanel
      {...search}
      recommended={shouldRecommendDeepSearch(search.suggest, search.query)}
      speakingText={speech.speaking}
      loadingSpeechText={speech.loading}
      onTriggerDeep={onRun}
      onRequestConsent={() => void requestConsent()}
      onOpenAssistant={(query) => {
        Keyboard.dismiss()
        assistant?.openAssistant({ kind: 'search_intent', query }, query)
      }}
      onSpeakText={(text, reading, pitchAccent) => {
        if ([speech.speaking, speech.loading].includes(text)) speech.stop()
        else speech.speakText(text, text, { identityId: null, reading, pitchAccent })
      }}
      onOpenToken={(token) => onOpenWord(wordOfToken(token))}
      onOpenRelatedHit={(hit) => onOpenWord(wordOfHit(hit))}
    />
  )
}

/**
 * The panel brings the Markdown parser, which the first clip shouldn't wait for. A browser that
 * can't fetch it still shows the results, and tries again with the next search.
 */
function usePanelModule() {
  const [loaded, setLoaded] = useState<typeof PanelModule>()
  useEffect(() => {
    import('./DictionaryDeepSearchPanel').then(setLoaded, (error: unknown) =>
      debugFail('study_flow', 'deep_search_panel_failed', { reason: errorText(error) }),
    )
  }, [])
  return loaded
}
