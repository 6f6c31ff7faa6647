import { Portal } from 'heroui-native/portal'
import { useEffect, useId, useState, type ReactNode } from 'react'
import { Animated, StyleSheet, useWindowDimensions } from 'react-native'
import { useNativeDriver } from '@/platform/animation-driver'
import type { SubtitleFrame } from '@/playback/subtitles/useSubtitleFrame'
import { SheetWindow } from '@/ui/SheetWindow'
import { lookupPlacement } from './lookupPlacement'
import type { OpenLookupState, SubtitleLookupState } from './SubtitleLookupState'
import { WordLookupSheet } from './WordLookupSheet'

const FADE_MS = 160

type WordExplanationOverlayProps = {
  state: SubtitleLookupState
  subtitleFrame: SubtitleFrame | null
  onClose: () => void
  children: (state: OpenLookupState) => ReactNode
}

/** The card over everything else. It makes way for the full entry. */
export function WordExplanationOverlay({ state, onClose, ...props }: WordExplanationOverlayProps) {
  const name = useId()
  const { height } = useWindowDimensions()
  if (state.status === 'closed' || state.dictionaryIdentityId) return null
  // Not a window of the system, which would cover the notice that something was copied.
  return (
    <Portal name={name}>
      <SheetWindow label={state.selection.literal} onRequestClose={onClose}>
        <FadeIn>
          <WordLookupSheet {...lookupPlacement(props.subtitleFrame, height)} onClose={onClose}>
            {props.children(state)}
          </WordLookupSheet>
        </FadeIn>
      </SheetWindow>
    </Portal>
  )
}

function FadeIn({ children }: { children: ReactNode }) {
  const [opacity] = useState(() => new Animated.Value(0))
  useEffect(() => {
    const fade = Animated.timing(opacity, { toValue: 1, duration: FADE_MS, useNativeDriver })
    fade.start()
    return () => fade.stop()
  }, [opacity])
  return <Animated.View style={[StyleSheet.absoluteFill, { opacity }]}>{children}</Animated.View>
}
