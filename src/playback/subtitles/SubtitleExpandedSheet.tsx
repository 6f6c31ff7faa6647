import { useEffect } from 'react'
import { Pressable, ScrollView, useWindowDimensions, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { boxShadow } from '@/ui/boxShadow'
import { CLIP_RAIL_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import { ModalFocus } from '@/ui/ModalFocus'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useBackKey } from '@/ui/useBackKey'
import { SubtitleFooterAction } from './SubtitleFooterAction'
import { SubtitlePanel, type SubtitlePanelProps } from './SubtitlePanel'
import { useSubtitleFrame, type SubtitleFrameListeners } from './useSubtitleFrame'

const { expandedSheet } = nativeVisualTokens.subtitle

export type SubtitleExpandedSheetProps = SubtitleFrameListeners &
  Pick<
    SubtitlePanelProps,
    'transcript' | 'mode' | 'selectedKey' | 'focusedKey' | 'playingTokenIds'
  > & { onClose: () => void; onExplain?: () => void }

/** The whole of a sentence that is too long for its place under the clip. */
export function SubtitleExpandedSheet(props: SubtitleExpandedSheetProps) {
  const { onClose, onExplain, onSelect, onFrameChange, ...panel } = props
  useTranslation()
  const { height } = useWindowDimensions()
  const shadowInk = useThemeColor('shadow-ink')
  const { ref, report, select } = useSubtitleFrame({ onSelect, onFrameChange })
  useEffect(report, [report, height])
  useBackKey(panel.mode !== 'none', onClose)
  if (panel.mode === 'none') return null

  return (
    <ModalFocus
      role="dialog"
      aria-modal
      aria-label={t('完整字幕')}
      onEscape={onClose}
      className="absolute inset-0 z-10 justify-end"
    >
      <Pressable
        role="button"
        aria-label={t('收起字幕')}
        tabIndex={-1}
        onPress={() => onClose()}
        className="absolute inset-0 bg-shadow-ink"
        style={{ opacity: expandedSheet.backdropOpacity }}
      />
      <View
        ref={ref}
        onLayout={report}
        className="shrink bg-canvas"
        style={{
          marginHorizontal: CLIP_RAIL_PRESENTATION.endInset,
          marginBottom: expandedSheet.bottomInset,
          maxHeight: expandedSheet.maxHeightRatio * height,
          borderRadius: expandedSheet.radius,
          boxShadow: boxShadow(shadowInk, expandedSheet),
        }}
      >
        <ScrollView
          nestedScrollEnabled
          showsVerticalScrollIndicator={false}
          contentContainerClassName="px-1 py-3"
        >
          <SubtitlePanel
            {...panel}
            transparentSurface
            tierIndex={expandedSheet.tierIndex}
            onSelect={select}
          />
        </ScrollView>
        <View className="flex-row flex-wrap border-t border-rule">
          <SubtitleFooterAction
            icon="nav.chevron-down"
            label={t('收起字幕')}
            className="min-h-11 grow px-2"
            onPress={onClose}
          />
          {onExplain && (
            <SubtitleFooterAction
              secondary
              icon="clip.explain"
              label={t('讲解这句')}
              className="min-h-11 grow px-2"
              onPress={onExplain}
            />
          )}
        </View>
      </View>
    </ModalFocus>
  )
}
