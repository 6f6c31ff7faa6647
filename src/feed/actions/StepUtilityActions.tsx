import { useState } from 'react'
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { ClipSideAction } from '@/feed/controls/ClipSideAction'
import { ClipActionBar } from '@/feed/pager/ClipActionBar'
import { ClipUtilitySlot } from '@/feed/pager/ClipUtilitySlot'
import { t, useTranslation } from '@/i18n/translator'
import type { LearningStep } from '@/learning/session/LearningStep'
import type { PlaybackSpeed } from '@/playback/sequence/usePlaybackSpeed'
import type { SubtitleMode } from '@/playback/subtitles/SubtitlePanel'
import { useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { CLIP_MEDIA_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import { FieldError } from '@/ui/notices/notices'
import { ClipInfoRows } from './ClipInfoRows'
import type { ConfirmMastery } from './mastery/MasteryAction'
import { StepMastery } from './mastery/StepMastery'
import { PlaybackOptionGroup, SUBTITLE_MODE_OPTIONS } from './options/PlaybackOptionGroup'
import { PlaybackSequenceSection } from './options/PlaybackSequenceSection'
import type { SequenceControl } from './options/PlaybackSequenceSection'
import { PlaybackSpeedSection } from './options/PlaybackSpeedSection'
import { ManagerTools } from './review/ManagerTools'
import { ReportSection } from './review/ReportSection'
import { ClipSaveAction } from './save/ClipSaveAction'
import { useClipSave } from './save/useClipSave'
import { useSaveToggle } from './save/useSaveToggle'
import { ClipActionSheet } from './sheet/ClipActionSheet'
import { useMoreSheet } from './useMoreSheet'

export type StepUtilityActionsProps = {
  spaceId: string
  step: LearningStep
  speed: PlaybackSpeed
  subtitleMode?: SubtitleMode
  onSubtitleModeChange?: (mode: SubtitleMode) => void
  sequence?: SequenceControl
  masteredDisabled?: boolean
  /** The page belongs to no session that could take a word's review. */
  readOnly?: boolean
  /** The page is the active one, and at rest. */
  feedbackEnabled?: boolean
  /** Whether the sheet may be open. */
  menuActive?: boolean
  onMastered?: ConfirmMastery
  onOverlayVisibilityChange?: (visible: boolean) => void
  /** Given for a guest: saving and marking ask for an account instead. */
  onRequireAccount?: () => void
  /** Without it nothing can be reported. */
  onClipReported?: (clipId: string) => void
  /** For managers. */
  canReviseWindow?: boolean
  onEditWindow?: () => void
  explanationAction?: ReactNode
  sequenceAction?: ReactNode
  /** Raising it opens the sheet. */
  moreRequest?: number
}

/** What can be done with one clip: the buttons beside it, and the sheet with all the rest. */
export function StepUtilityActions(props: StepUtilityActionsProps) {
  useTranslation()
  const { spaceId, step, subtitleMode, onSubtitleModeChange, sequence } = props
  const { feedbackEnabled = true, menuActive = feedbackEnabled, moreRequest = 0 } = props
  const { onRequireAccount, onClipReported, onEditWindow, onOverlayVisibilityChange } = props
  const { clipId, source } = step.clip
  const isLight = useClipLightBackdrop()
  const sheet = useMoreSheet({ moreRequest, menuActive, onOverlayVisibilityChange })

  const save = useClipSave(onRequireAccount ? '' : spaceId, clipId, step.isClipSaved)
  const [actionError, onError] = useErrorOf(save.scope)
  const { burstArmedRef, toggleSave } = useSaveToggle({ save, feedbackEnabled, onError })
  const error = actionError ?? (save.error ? t('无法加载收藏，请重试。') : null)

  const mastery = <StepMastery {...props} onError={onError} />
  return (
    <>
      {isLight ? (
        <ClipActionBar
          left={
            <>
              {mastery}
              {props.sequenceAction}
            </>
          }
          right={props.explanationAction}
        />
      ) : (
        <ClipUtilitySlot>
          {props.explanationAction}
          {mastery}
          <ClipSideAction
            icon="clip.more"
            label={t('更多')}
            disabled={!clipId}
            onPress={sheet.open}
          />
        </ClipUtilitySlot>
      )}
      <ClipActionSheet isOpen={sheet.isOpen} onRequestClose={sheet.close} onClosed={sheet.onClosed}>
        <View className="h-2" />
        <ClipSaveAction
          saved={save.saved}
          scope={save.scope}
          burstArmedRef={burstArmedRef}
          label={t(save.error ? '重试' : save.saved ? '已收藏' : '收藏')}
          busy={save.loading}
          disabled={save.loading || !clipId}
          onPress={onRequireAccount ? () => onRequireAccount() : toggleSave}
        />
        {error && <FieldError className="px-4 pt-2">{error}</FieldError>}
        {subtitleMode && onSubtitleModeChange && (
          <PlaybackOptionGroup
            label={t('字幕模式')}
            options={SUBTITLE_MODE_OPTIONS}
            value={subtitleMode}
            onChange={onSubtitleModeChange}
          />
        )}
        <PlaybackSpeedSection speed={props.speed} />
        {sequence && <PlaybackSequenceSection sequence={sequence} />}
        {props.canReviseWindow && (
          <ManagerTools
            clipId={clipId}
            isOpen={sheet.isOpen}
            onEditWindow={onEditWindow && (() => sheet.closeThen(onEditWindow))}
          />
        )}
        {onClipReported && !onRequireAccount && (
          <ReportSection
            spaceId={spaceId}
            clipId={clipId}
            onReported={() => {
              onClipReported(clipId)
              sheet.close()
            }}
          />
        )}
        <ClipInfoRows clipId={clipId} source={source} />
      </ClipActionSheet>
      {error && !sheet.isOpen && (
        <View
          className="pointer-events-none absolute inset-x-page rounded-notice bg-danger-soft px-3 py-2"
          style={{ bottom: CLIP_MEDIA_PRESENTATION.utilityErrorBottom }}
        >
          <FieldError>{error}</FieldError>
        </View>
      )}
    </>
  )
}

/** An error is shown only with the clip and the account that it happened to. */
function useErrorOf(scope: string) {
  const [error, setError] = useState<{ scope: string; message: string | null }>()
  const show = (message: string | null) => setError({ scope, message })
  return [error?.scope === scope ? error.message : null, show] as const
}
