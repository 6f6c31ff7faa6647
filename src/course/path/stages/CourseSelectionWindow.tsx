import { useState } from 'react'
import { Modal, Pressable, StyleSheet, View, type ViewProps } from 'react-native'
import Animated, { Easing } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { ModalFocus } from '@/ui/ModalFocus'
import { Panel } from '@/ui/Panel'
import { AppSafeArea } from '@/ui/startup/AppSafeArea'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useBackKey } from '@/ui/useBackKey'
import { useSlideUp } from '@/ui/useSlideUp'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import { findStage, stageKey } from '../model/courseStageGroups'
import {
  CourseSelection,
  type CourseSelectionProps,
  type StageOverlayRequest,
} from './CourseSelection'
import { CourseSelectionOverlay } from './CourseSelectionOverlay'

type WindowProps = Omit<CourseSelectionProps, 'onOverlay'> & { open: boolean; onClose: () => void }

const { selector, switchMotion } = COURSE_PATH_LAYOUT
const SLIDE = { duration: switchMotion.durationMs, easing: Easing.inOut(Easing.sin) }

/** The stage selector, which slides up over the path. Its window stays until it has slid away. */
export function CourseSelectionWindow({ open, onClose, ...selection }: WindowProps) {
  const { mounted, slide } = useSlideUp(open, SLIDE)
  const [request, setRequest] = useState<StageOverlayRequest | null>(null)
  if (request && !open) setRequest(null)
  const stage = request && findStage(selection.stages, request).stage
  const closeSheet = () => setRequest(null)
  useBackKey(open, onClose)
  if (!mounted) return null
  return (
    <Modal
      visible
      transparent
      testID="course-selection-modal"
      aria-label={t('课程阶段')}
      onRequestClose={stage ? closeSheet : onClose}
    >
      <AppSafeArea modal>
        <Animated.View style={[StyleSheet.absoluteFill, slide]}>
          <CourseSelectionSurface
            active={open}
            aria-hidden={!open}
            className={cn('flex-1 bg-canvas', !open && 'pointer-events-none')}
          >
            <View collapsable={false} className="flex-1" aria-hidden={Boolean(stage)}>
              <Header onClose={onClose} />
              <CourseSelection key={stageKey(selection)} {...selection} onOverlay={setRequest} />
            </View>
            {request && stage && (
              <CourseSelectionOverlay
                Panel={Panel}
                kind={request.kind}
                stage={stage}
                onDismiss={closeSheet}
                onConfirm={() => {
                  closeSheet()
                  selection.onSelect(request.courseId, request.levelId)
                }}
              />
            )}
          </CourseSelectionSurface>
        </Animated.View>
      </AppSafeArea>
    </Modal>
  )
}

function CourseSelectionSurface({ style, ...view }: ViewProps & { active: boolean }) {
  const { top, right, bottom, left } = useSafeAreaInsets()
  const insets = { paddingTop: top, paddingRight: right, paddingBottom: bottom, paddingLeft: left }
  return <ModalFocus {...view} testID="course-selection-surface" style={[style, insets]} />
}

function Header({ onClose }: { onClose: () => void }) {
  return (
    <View
      className="flex-row items-center border-b border-rule px-2"
      style={{ minHeight: selector.headerHeight }}
    >
      <Pressable
        testID="course-selection-close"
        role="button"
        aria-label={t('返回学习路径')}
        onPress={onClose}
        className="size-11 items-center justify-center rounded-full active:bg-fill"
      >
        <BrandIcon name="nav.close" size={nativeVisualTokens.navigation.iconSize} aria-hidden />
      </Pressable>
      <Text typography="title" weight="bold" role="heading" className="flex-1 text-center">
        {t('课程阶段')}
      </Text>
      <View className="w-11" />
    </View>
  )
}
