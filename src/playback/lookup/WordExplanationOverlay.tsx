import type { ReactNode } from 'react'
import { Modal, useWindowDimensions } from 'react-native'
import type { SubtitleFrame } from '@/playback/subtitles/useSubtitleFrame'
import { ModalFocus } from '@/ui/ModalFocus'
import { lookupPlacement } from './lookupPlacement'
import type { OpenLookupState, SubtitleLookupState } from './SubtitleLookupState'
import { WordLookupSheet } from './WordLookupSheet'

type WordExplanationOverlayProps = {
  state: SubtitleLookupState
  subtitleFrame: SubtitleFrame | null
  onClose: () => void
  children: (state: OpenLookupState) => ReactNode
}

/** The card over everything else. It makes way for the full entry. */
export function WordExplanationOverlay({ state, onClose, ...props }: WordExplanationOverlayProps) {
  const { height } = useWindowDimensions()
  if (state.status === 'closed' || state.dictionaryIdentityId) return null
  return (
    <Modal
      transparent
      statusBarTranslucent
      animationType="fade"
      aria-label={state.selection.literal}
      onRequestClose={() => onClose()}
    >
      <ModalFocus className="flex-1">
        <WordLookupSheet {...lookupPlacement(props.subtitleFrame, height)} onClose={onClose}>
          {props.children(state)}
        </WordLookupSheet>
      </ModalFocus>
    </Modal>
  )
}
