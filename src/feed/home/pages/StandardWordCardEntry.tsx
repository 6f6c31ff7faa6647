import { useQuery } from '@tanstack/react-query'
import { memo, useMemo, type ReactNode } from 'react'
import { useOptionalUnifiedAssistant } from '@/assistant/UnifiedAssistantProvider'
import { cachedWordDetailQuery } from '@/dictionary/detail/wordDetailQuery'
import { StandardWordCardPage } from '@/feed/cards/StandardWordCardPage'
import { useClipMastery } from '@/feed/actions/mastery/useClipMastery'
import { useDeferredPage } from '@/feed/pager/useDeferredPage'
import type { LearningStep } from '@/learning/session/LearningStep'
import type { LearningFlow } from '@/learning/session/useLearningFlow'
import { setManualMastery } from '@/learning/study/commands/manualMastery'
import { identityOfTarget } from '@/lib/ids/publicIds'
import { useStableActions } from '@/ui/useStableActions'
import { useWordCardSpeech } from './useWordCardSpeech'
import { wordCardOf } from './wordCardOf'

type StandardWordCardEntryProps = {
  spaceId: string
  /** The step of the word's first clip page. */
  step: LearningStep
  active: boolean
  /** Its row is selected, so the learner may come to it with one swipe. */
  preload: boolean
  headerLeading: ReactNode
  /** The clip page that the learner came from. */
  selectedStepId: string
  /** The session is done with the word. */
  reviewed: boolean
  confirmMastery: LearningFlow['confirmMastery']
}

/** The card in front of a word's clips. */
export const StandardWordCardEntry = memo(function StandardWordCardEntry(
  props: StandardWordCardEntryProps,
) {
  const { spaceId, step, active, preload } = props
  const { targetId, writtenForm, reading } = step.target
  const { transcript } = step.clip
  const identityId = identityOfTarget(targetId) ?? targetId

  const enabled = (active || preload) && writtenForm !== ''
  const { data, isPending: loading } = useQuery({
    ...cachedWordDetailQuery(spaceId, { id: identityId, word: writtenForm }),
    enabled,
    subscribed: enabled,
  })
  const entry = data?.entries.find((found) => found.identityId === identityId) ?? data?.entries[0]
  const card = useMemo(
    () => ({ ...wordCardOf({ identityId, writtenForm, reading, transcript }, entry), loading }),
    [identityId, writtenForm, reading, transcript, entry, loading],
  )
  const speech = useWordCardSpeech(card, { identityId, active, preload })
  const assistant = useOptionalUnifiedAssistant()

  const { mastered } = useClipMastery(spaceId, targetId)
  const toggleMastered = async () => {
    if (mastered || props.reviewed) await setManualMastery(spaceId, identityId, !mastered)
    else await props.confirmMastery(props.selectedStepId, async () => {})
  }

  const { explain, toggleMastered: onToggleMastered } = useStableActions({
    explain() {
      speech.stop()
      assistant?.openAssistant({
        kind: 'word',
        headword: card.word,
        reading: card.reading || undefined,
        gloss: card.meaning || undefined,
      })
    },
    // After a failed write the card stays as it was, which says enough.
    toggleMastered: () => void toggleMastered().catch(() => {}),
  })
  const drawn = useDeferredPage({
    active,
    page: {
      ...speech.controls,
      card,
      headerLeading: props.headerLeading,
      mastered,
      onToggleMastered,
      onExplain: assistant?.hasConversations ? explain : undefined,
    },
  })
  return drawn && <StandardWordCardPage {...drawn.page} />
})
