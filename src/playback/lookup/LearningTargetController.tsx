/*
 * Shows the word of a learning step as a pressable header and opens its dictionary detail on a
 * press. One identity id drives the cached query, the header's forms and the detail view. When
 * `onRequireAccount` is given, a press calls it instead, and neither the query nor the detail view
 * is active.
 */
import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState } from 'react'
import { useRetainedEntries } from '@/dictionary/detail/useRetainedEntries'
import { WordDetailController } from '@/dictionary/detail/WordDetailController'
import { cachedWordDetailQuery, revalidatingLookup } from '@/dictionary/detail/wordDetailQuery'
import { wordOfEntry } from '@/dictionary/detail/wordLayers'
import { ClipTargetHeader } from '@/feed/controls/ClipTargetHeader'
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import type { LearningStep } from '@/learning/session/LearningStep'
import { identityOfTarget } from '@/lib/ids/publicIds'
import { resolveTargetHeaderForms } from '@/playback/subtitles/resolveTargetHeaderForms'
import { targetContextMeaning } from '@/playback/subtitles/subtitleTarget'
import { useStableActions } from '@/ui/useStableActions'

export type LearningTargetControllerProps = {
  spaceId: string
  target: LearningStep['target']
  /** The target's own when left out. */
  identityId?: string
  /** For a clip that doesn't explain its word. */
  fallbackMeaning?: string
  transcript: ClipTranscript
  enabled: boolean
  readOnly?: boolean
  speaking?: boolean
  /** For a guest, in place of the word's sheet. */
  onRequireAccount?: () => void
  onVisibilityChange?: (open: boolean) => void
}

/** The word that a clip was chosen for, above the clip. A press opens its sheet. */
export function LearningTargetController(props: LearningTargetControllerProps) {
  const { spaceId, target, transcript, enabled, onRequireAccount } = props
  // With `||` an empty id also falls back to the target's own. If that gives none either, ''
  // switches off the query and the sheet.
  const identityId = props.identityId || (identityOfTarget(target.targetId) ?? '')
  const word = { id: identityId, word: target.writtenForm }
  const isUsable = enabled && identityId !== '' && !onRequireAccount
  const [isOpen, setOpen] = useOpenFlag(isUsable, props.onVisibilityChange)

  // Cached data never goes stale by age here. While the word isn't usable, the query neither
  // fetches nor renders this component again.
  const { data } = useQuery({
    ...cachedWordDetailQuery(spaceId, word),
    staleTime: Infinity,
    enabled: isUsable,
    subscribed: isUsable,
  })
  useRetainedEntries(isUsable ? [identityId] : [])
  // A disabled query can still return cached data, so a guest's entry is dropped explicitly.
  const entries = onRequireAccount ? undefined : data?.entries
  const entry = entries?.find((each) => each.identityId === identityId)

  const targetWrittenForm = target.writtenForm
  const forms = resolveTargetHeaderForms({ targetWrittenForm, transcript, identityId, entry })
  const { open } = useStableActions({ open: onRequireAccount ?? (() => setOpen(true)) })
  // Without an identity there is no sheet to open, so only a guest's press remains. While
  // `enabled` is false the info mark can stay, but the press is withheld.
  const onPress = onRequireAccount || identityId ? open : undefined
  return (
    <>
      <ClipTargetHeader
        target={forms.headline}
        baseForm={forms.baseForm}
        meaning={
          (identityId && targetContextMeaning(transcript, identityId)) || props.fallbackMeaning
        }
        showInfo={onPress !== undefined}
        speaking={props.speaking}
        onPress={enabled ? onPress : undefined}
      />
      {isOpen && (
        <WordDetailController
          spaceId={spaceId}
          word={wordOfEntry({ ...word, reading: entry?.reading ?? target.reading ?? '' }, entry)}
          loadDetail={revalidatingLookup(spaceId)}
          saveEnabled={!props.readOnly}
          onBack={() => setOpen(false)}
        />
      )}
    </>
  )
}

function useOpenFlag(isUsable: boolean, onChange: ((open: boolean) => void) | undefined) {
  const [isOpen, setOpen] = useState(false)
  // Resets the flag during render, so the sheet doesn't reopen by itself once the word is usable
  // again.
  if (isOpen && !isUsable) setOpen(false)
  // Reads the latest callback without being a dependency: a new `onChange` alone causes no false
  // and true reports.
  const report = useEffectEvent((open: boolean) => onChange?.(open))
  // The cleanup runs on closing and on unmounting, so a reported opening is followed by a reported
  // closing.
  useEffect(() => {
    if (!isOpen) return
    report(true)
    return () => report(false)
  }, [isOpen])
  return [isOpen, setOpen] as const
}
