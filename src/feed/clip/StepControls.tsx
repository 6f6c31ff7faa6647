/*
 * Draws the controls of one clip page from the screen's props and the view that useClipStep
 * returns. The header carries the target word and the button for the sheet, while the actions
 * carry the sequence switch and the entry to the explanation. Playback and overlay state stays in
 * the view: the controls call its setters, and its isShown and isSettled flags decide what
 * responds. The sheet, the target card and the assistant each report their opening back to the
 * view's overlays, which can then pause the video.
 */
import { useMemo, useState } from 'react'
import { ClipAssistantEntryController } from '@/assistant/ClipAssistantEntryController'
import { StepUtilityActions } from '@/feed/actions/StepUtilityActions'
import { ClipHeaderMoreButton } from '@/feed/controls/ClipHeaderMoreButton'
import { ClipSequenceToggleButton } from '@/feed/controls/ClipSequenceToggleButton'
import { AiExplainHintRing, AiExplainWhisper } from '@/feed/hints/whispers'
import { ClipTargetSlot } from '@/feed/pager/ClipTargetSlot'
import { FeedControls } from '@/feed/pager/FeedLayout'
import { useSpokenWord } from '@/feed/pager/SpokenWord'
import { t } from '@/i18n/translator'
import { identityOfTarget } from '@/lib/ids/publicIds'
import { LearningTargetController } from '@/playback/lookup/LearningTargetController'
import { targetContextMeaning } from '@/playback/subtitles/subtitleTarget'
import { useStableActions } from '@/ui/useStableActions'
import type { StepProps } from './LearningFlowScreen'
import type { ClipStep } from './useClipStep'

export function StepHeader({ screen, view }: StepProps) {
  const { spaceId, step } = screen
  const { clipId, transcript } = step.clip
  const { targetId, writtenForm } = step.target
  // A guest's word is named by its identity.
  const identityId = screen.feedAudience === 'guest' ? targetId : (identityOfTarget(targetId) ?? '')
  // Kept between renders, so that it is worked out again only for another transcript or word.
  const meaning = useMemo(
    () => targetContextMeaning(transcript, identityId),
    [transcript, identityId],
  )
  useSpokenWord(view.isSettled, writtenForm, meaning)
  const { editing, openSheet, setTargetOpen } = view.overlays
  // isShown is checked at the press, so a press on a page that is no longer shown opens nothing.
  const { openMore } = useStableActions({ openMore: () => view.isShown && openSheet() })
  const more = <ClipHeaderMoreButton disabled={!clipId} onPress={openMore} />
  // The key names space, clip and word: when one of them changes, the controller is mounted anew
  // and keeps no state of the previous word. While the window is edited, the button goes and the
  // controller is disabled.
  return (
    <FeedControls>
      <ClipTargetSlot leading={screen.headerLeading} trailing={editing ? undefined : more}>
        <LearningTargetController
          key={`${spaceId}:${clipId}:${targetId}`}
          spaceId={spaceId}
          target={step.target}
          identityId={identityId}
          transcript={transcript}
          enabled={view.isSettled && !editing}
          readOnly={screen.readOnly}
          speaking={view.sequence.targetSpeaking}
          onRequireAccount={screen.onRequireAccount}
          onVisibilityChange={setTargetOpen}
        />
      </ClipTargetSlot>
    </FeedControls>
  )
}

export function StepActions({ screen, view }: StepProps) {
  const { spaceId, step } = screen
  const { overlays, subtitles, sequence } = view
  // Choosing a mode also asks for the end of the learner's own pause, or the new sequence would be
  // set on a clip that stays paused.
  const setMode: typeof sequence.setMode = (mode) => {
    view.requestResume()
    return sequence.setMode(mode)
  }
  const { mode, repeatLoop, setRepeatLoop } = sequence
  // The menu gets chosenMode, not mode: during editing a hidden subtitle is forced to "bilingual",
  // and the menu should go on showing the learner's own choice.
  return (
    <StepUtilityActions
      spaceId={spaceId}
      step={step}
      moreRequest={overlays.moreRequest}
      speed={view.speed}
      sequence={{ mode, repeatLoop, setMode, setRepeatLoop }}
      subtitleMode={subtitles.chosenMode}
      onSubtitleModeChange={(chosen) => {
        subtitles.chooseMode(chosen)
        // The expanded sheet is drawn whatever the mode is. Left open, it would still count as a
        // cover and keep the video paused.
        if (chosen === 'none') overlays.setExpanded(false)
      }}
      masteredDisabled={screen.disabled}
      readOnly={screen.readOnly}
      feedbackEnabled={view.isSettled}
      menuActive={view.isShown}
      onMastered={screen.onConfirmMastery}
      onOverlayVisibilityChange={overlays.setSheetOpen}
      onRequireAccount={screen.onRequireAccount}
      onClipReported={screen.onClipReported}
      canReviseWindow={screen.canReviseWindow}
      onEditWindow={() => overlays.setEditing(true)}
      sequenceAction={
        overlays.editing ? undefined : (
          <SequenceToggle
            enabled={view.isShown}
            disabled={!step.clip.clipId}
            sequence={sequence}
            onToggled={view.requestResume}
          />
        )
      }
      explanationAction={
        <ExplainEntry key={`${spaceId}:${step.clip.clipId}`} screen={screen} view={view} />
      }
    />
  )
}

/**
 * Functions rather than strings, so that t runs at each switch and not once when the module loads.
 */
const SWITCH_MESSAGES = {
  word_first: () => t('已开启词带句对照'),
  contrast: () => t('已开启标准音对照'),
  clip: () => t('已切回原片循环'),
}

type SequenceToggleProps = Pick<ClipStep, 'sequence'> & {
  disabled: boolean
  /** Off while the page isn't the one that is seen. */
  enabled: boolean
  onToggled: () => void
}

function SequenceToggle({ sequence, disabled, enabled, onToggled }: SequenceToggleProps) {
  // The nonce starts at 0 and rises by one with each switch, which sets a new message apart from a
  // mere redraw.
  const [bubble, setBubble] = useState({ message: '', nonce: 0 })
  const { toggle } = useStableActions({
    toggle() {
      if (!enabled) return
      // The message goes by the returned mode, because sequence.mode still belongs to the render
      // before the switch.
      const mode = sequence.toggleQuickMode()
      onToggled()
      setBubble({ message: SWITCH_MESSAGES[mode](), nonce: bubble.nonce + 1 })
    },
  })
  return (
    <ClipSequenceToggleButton
      active={sequence.mode !== 'clip'}
      disabled={disabled}
      bubbleMessage={bubble.message}
      bubbleNonce={bubble.nonce}
      onPress={toggle}
    />
  )
}

function ExplainEntry({ screen, view }: StepProps) {
  // position is a ref: the controller can read the latest one, though a new position causes no
  // render here.
  const { overlays, hints, subtitles, position } = view
  const { editing, sheetOpen, targetOpen } = overlays
  const isHinted = hints.activeHint === 'ai-explain'
  const dismiss = () => hints.dismissHint('ai-explain')
  // The entry is disabled under every other overlay. Its own assistantOpen is left out of that
  // condition, as opening the assistant would otherwise disable the controller that shows it.
  // Opening it also dismisses the hint.
  return (
    <ClipAssistantEntryController
      spaceId={screen.spaceId}
      clip={screen.step.clip}
      transcript={subtitles.transcript}
      position={position}
      openRequest={overlays.assistantRequest}
      perkNonce={hints.perkNonce}
      hintOverlay={isHinted && <AiExplainHintRing />}
      hintAccessory={
        isHinted && <AiExplainWhisper onOpen={overlays.requestAssistant} onDismiss={dismiss} />
      }
      enabled={view.isShown && !editing && !sheetOpen && !targetOpen && !subtitles.lookup.paused}
      onOpened={dismiss}
      onVisibilityChange={overlays.setAssistantOpen}
      onRequireAccount={screen.onRequireAccount}
    />
  )
}
