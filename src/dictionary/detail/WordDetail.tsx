import { Portal } from 'heroui-native/portal'
import { use, useId } from 'react'
import { Animated, Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { useTranslation } from '@/i18n/translator'
import { cn } from '@/ui/classNames'
import { SheetHandle } from '@/ui/SheetHandle'
import { SheetWindow } from '@/ui/SheetWindow'
import { useOverlayPresence } from '@/ui/useOverlayPresence'
import { sensesOf } from './senseRows'
import { useSheetMotion } from './useSheetMotion'
import { WordDetailBody, type WordDetailBodyProps } from './WordDetailBody'
import { WordDetailHeader, type WordDetailHeaderProps } from './WordDetailHeader'
import { entryOf, extensionSections, type WordDetailState } from './WordDetailState'

const HEIGHT_SHARES = { compact: 0.6, expanded: 0.78 }

export type WordDetailProps = WordDetailHeaderProps &
  WordDetailBodyProps & {
    word: { id: string }
    isOpen: boolean
    /** False under the sheet of a related word. */
    isTop: boolean
    /** On top of another word's sheet, which has dimmed the screen already. */
    isStacked?: boolean
  }

/** The sheet of one word. */
export function WordDetail(props: WordDetailProps) {
  const name = useId()
  const { mounted, onClosed } = useOverlayPresence(props.isOpen)
  if (!mounted) return null
  return (
    <Portal name={name}>
      <WordSheet {...props} onClosed={onClosed} />
    </Portal>
  )
}

function WordSheet({ onClosed, ...props }: WordDetailProps & { onClosed: () => void }) {
  const { word, isOpen, isTop } = props
  useTranslation()
  const insets = use(SafeAreaInsetsContext)
  const height = useWindowDimensions().height * heightShare(props.state)
  const close = () => isTop && isOpen && props.onBack()
  const motion = useSheetMotion({ isOpen, height, onClosed, onDraggedAway: close })
  return (
    <SheetWindow label={word.word} isOpen={isOpen} onRequestClose={close}>
      <Animated.View style={[StyleSheet.absoluteFill, { opacity: motion.dimming }]}>
        <Pressable
          aria-hidden
          tabIndex={-1}
          onPress={close}
          className={cn('flex-1 bg-media-scrim', props.isStacked && 'opacity-30')}
        />
      </Animated.View>
      <Animated.View aria-hidden={!isTop} style={{ transform: [{ translateY: motion.offset }] }}>
        <Animated.View style={{ height: motion.easedHeight }}>
          <View
            testID="word-detail-content"
            className="flex-1 overflow-hidden rounded-t-sheet bg-sheet"
            style={{
              paddingBottom: insets?.bottom,
              paddingLeft: insets?.left,
              paddingRight: insets?.right,
            }}
          >
            <View {...motion.panHandlers} className="web:touch-none web:select-none">
              <View className="h-[23px] items-center pt-[7px]">
                <SheetHandle />
              </View>
              <WordDetailHeader {...props} onBack={close} />
            </View>
            <WordDetailBody key={word.id} {...props} />
          </View>
        </Animated.View>
      </Animated.View>
    </SheetWindow>
  )
}

function heightShare(state: WordDetailState): number {
  const entry = entryOf(state)
  const hasMuch = extensionSections(entry).length > 0 || sensesOf(entry).length > 1
  return state.status === 'loading' || hasMuch ? HEIGHT_SHARES.expanded : HEIGHT_SHARES.compact
}
