import { useEffect, useEffectEvent, useId, useRef, type ReactNode } from 'react'
import { AssistantClipEntry } from '@/feed/controls/AssistantClipEntry'
import { bundledContent } from '@/i18n/languages'
import { interfaceLanguage } from '@/i18n/translator'
import type { ClipSource } from '@/learning/content/ClipMaterial'
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import { currentAccountId } from '@/lib/http/accessTokens'
import { useStableActions } from '@/ui/useStableActions'
import { sentenceAt } from './sentenceAt'
import { useAssistantSession, useOptionalUnifiedAssistant } from './UnifiedAssistantProvider'

export type ClipAssistantEntryProps = {
  spaceId?: string | null
  clip: {
    clipId?: string
    source?: ClipSource
  }
  transcript?: ClipTranscript | null
  /** Where the clip is, in the transcript's time. Read only when the assistant opens. */
  position?: { readonly current: number | null | undefined }
  /** Each new value above 0 opens the assistant, as a press does. */
  openRequest?: number
  perkNonce?: number
  hintOverlay?: ReactNode
  hintAccessory?: ReactNode
  enabled: boolean
  onOpened?: () => void
  /** Whether the assistant is showing this clip. */
  onVisibilityChange?: (visible: boolean) => void
  /** Given for a guest. */
  onRequireAccount?: () => void
}

export function ClipAssistantEntryController(props: ClipAssistantEntryProps) {
  const { spaceId, clip, transcript, enabled, openRequest = 0, onRequireAccount } = props
  const assistant = useOptionalUnifiedAssistant()
  const entry = useId()
  const canExplain = Boolean(spaceId && currentAccountId() && assistant && transcript?.targetText)
  const disabled = !clip.clipId || !(onRequireAccount || canExplain)

  const open = () => {
    if (!enabled || disabled) return
    props.onOpened?.()
    if (onRequireAccount) return onRequireAccount()
    if (!clip.clipId || !transcript) return
    const context = {
      kind: 'clip',
      clipId: clip.clipId,
      ...sentenceAt(transcript, props.position?.current),
      translation: transcript.supportTranslation,
      sourceTitle: clip.source && bundledContent(clip.source.titles, interfaceLanguage()),
      episode: clip.source?.episode,
    } as const
    assistant?.openAssistant(context, undefined, entry)
  }

  const answeredRequest = useRef(openRequest)
  const answerRequest = useEffectEvent(open)
  useEffect(() => {
    if (openRequest > 0 && openRequest !== answeredRequest.current) answerRequest()
    answeredRequest.current = openRequest
  }, [openRequest])

  const isShown = useAssistantSession()?.source === entry
  const report = useEffectEvent((visible: boolean) => props.onVisibilityChange?.(visible))
  useEffect(() => {
    if (!isShown) return
    report(true)
    return () => report(false)
  }, [isShown])

  const actions = useStableActions({ open })
  return (
    <AssistantClipEntry
      disabled={disabled}
      active={enabled && !isShown}
      perkNonce={props.perkNonce}
      iconOverlay={props.hintOverlay}
      accessory={props.hintAccessory}
      onOpen={actions.open}
    />
  )
}
