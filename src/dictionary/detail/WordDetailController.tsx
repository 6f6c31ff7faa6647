import { useState } from 'react'
import type { AssistantContext } from '@/assistant/AssistantContext'
import { useOptionalUnifiedAssistant } from '@/assistant/UnifiedAssistantProvider'
import type { DictionaryTerm } from '@/dictionary/store/dictionaryEntry'
import { TEXT_REFERENCE } from '@/dictionary/store/wordLookup'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { headwordRomaji } from './headwordRomaji'
import { sensesOf } from './senseRows'
import { useDetailSpeech, type PronunciationSources } from './useDetailSpeech'
import { useWordDetail, type WordDetailInputs } from './useWordDetail'
import { WordDetail, type WordDetailProps } from './WordDetail'
import { entryOf } from './WordDetailState'
import { isSameWord, wordOfTerm, type WordDetailLayer } from './wordLayers'
import { WordPlayController } from './WordPlayController'

export type WordDetailControllerProps = WordDetailInputs & {
  word: StudyWord | null | undefined
  /** For the word that the sheet was opened with. */
  pronunciationSources?: PronunciationSources
  /** Offered in place of saving. */
  onAddToCollection?: (word: StudyWord) => void
  onBack: () => void
}

/** A word's sheet, and those of the related words that the learner opens on top of it. */
export function WordDetailController({ word, ...props }: WordDetailControllerProps) {
  return word ? <WordStack {...props} word={word} /> : null
}

function WordStack(props: WordDetailControllerProps & { word: StudyWord }) {
  const { spaceId, isOpen = true, sourceWords = [], onAddToCollection, onBack } = props
  const { top, covered, change, push, pop } = useLayers(props.word, isOpen)
  const { word, detail, identity, ...data } = useWordDetail(top.word, props)
  const sources = isSameWord(word.id, props.word.id) ? props.pronunciationSources : undefined
  const speech = useDetailSpeech({ word, detail, isOpen, sources })
  const assistant = useOptionalUnifiedAssistant()
  const layer = { ...top, word, detail }

  const actions = {
    isOpen,
    onBack: covered.length > 0 ? pop : onBack,
    onRetry: data.retry,
    onSpeak: speech.toggle,
    onExpandMeanings: () => change({ meaningsExpanded: true }),
    onExtensionTab: (tab: WordDetailLayer['tab']) => change({ tab }),
    onRelatedWord(term: DictionaryTerm): void {
      const related = wordOfTerm(term, sourceWords)
      if (![word.id, identity].some((id) => isSameWord(id, related.id))) push(layer, related)
    },
  }
  const onTop: Partial<WordDetailProps> = {
    isTop: true,
    speaking: speech.speaking,
    loadingSpeech: speech.loading,
    error: speech.error ?? data.writeError,
    saveBusy: data.saveBusy,
    onSave:
      data.save &&
      (() => {
        speech.clearError()
        data.save?.()
      }),
    onAddToCollection:
      onAddToCollection && !identity.startsWith(TEXT_REFERENCE)
        ? () =>
            onAddToCollection(word.id.startsWith(TEXT_REFERENCE) ? { ...word, id: identity } : word)
        : undefined,
    onAskAssistant: assistant?.hasConversations
      ? () => {
          onBack()
          assistant.openAssistant(assistantContext(layer))
        }
      : undefined,
    playAction: isOpen && spaceId && (
      <WordPlayController identityId={identity} word={word.word} onOpen={onBack} />
    ),
  }
  return [...covered, layer].map((each, index) => (
    <WordDetail
      key={index}
      isStacked={index > 0}
      {...layerProps(each)}
      {...actions}
      {...(each === layer && onTop)}
    />
  ))
}

function useLayers(word: StudyWord, isOpen: boolean) {
  const opening = { id: word.id, isOpen, top: freshLayer(word), covered: [] as WordDetailLayer[] }
  const [stack, setStack] = useState(opening)
  if (stack.id !== word.id || (isOpen && !stack.isOpen)) setStack(opening)
  else if (stack.isOpen !== isOpen) setStack({ ...stack, isOpen })
  const { top, covered } = stack
  return {
    top,
    covered,
    change: (part: Partial<typeof top>) => setStack({ ...stack, top: { ...top, ...part } }),
    push: (under: WordDetailLayer, next: StudyWord) =>
      setStack({ ...stack, top: freshLayer(next), covered: [...covered, under] }),
    pop: () => setStack({ ...stack, top: covered.at(-1) ?? top, covered: covered.slice(0, -1) }),
  }
}

const freshLayer = (word: StudyWord): Omit<WordDetailLayer, 'detail'> => ({
  word,
  tab: null,
  meaningsExpanded: false,
})

function layerProps({ word, detail, tab, meaningsExpanded }: WordDetailLayer) {
  const entry = entryOf(detail)
  const partsOfSpeech = word.pos || sensesOf(entry)[0]?.partsOfSpeech.join(' · ')
  const romanization = headwordRomaji(word.word, entry?.reading ?? word.reading, partsOfSpeech)
  return { word, state: detail, extensionTab: tab, meaningsExpanded, romanization, isTop: false }
}

function assistantContext({ word, detail }: WordDetailLayer): AssistantContext {
  const entry = entryOf(detail)
  return {
    kind: 'word',
    headword: entry?.headword ?? word.word,
    reading: entry?.reading || word.reading || undefined,
    gloss: sensesOf(entry)[0]?.glosses[0] || word.meaning || undefined,
  }
}
