import type { ReactNode } from 'react'
import { View } from 'react-native'
import { useFeedScreenTier } from '@/feed/controls/screenTier'
import { ClipAwaitingCanvas } from '@/feed/pager/ClipAwaitingCanvas'
import { FeedControls } from '@/feed/pager/FeedLayout'
import { t, useTranslation } from '@/i18n/translator'
import { MEMORY_LADDER_MOTION } from '@/learning/recall/memoryLadderMotion'
import { AppButton } from '@/ui/AppButton'
import { AwaitingIndicator } from '@/ui/AwaitingIndicator'
import { CLIP_RAIL_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import { COURSE_FEEDBACK } from '@/ui/courseFeedback'
import { Text } from '@/ui/Text'
import { DOCK_INSETS } from './page/dockInsets'

type RecallNoticeProps = {
  title: string
  description: string
  busy: boolean
  onRetry?: () => void
  onBack: () => void
  headerLeading?: ReactNode
}

const SHEET = {
  ...DOCK_INSETS,
  paddingTop: COURSE_FEEDBACK.side,
  gap: 2 * MEMORY_LADDER_MOTION.revealedGap,
}

/** The page of a round that has no question to show. */
export function RecallNotice(props: RecallNoticeProps) {
  useTranslation()
  const { busy, onRetry, headerLeading } = props
  const isCompact = useFeedScreenTier() === 'compact'
  return (
    <View className="flex-1 justify-end bg-canvas">
      <View className="pointer-events-none absolute inset-0" aria-hidden>
        <ClipAwaitingCanvas details={false} active={busy} />
      </View>
      {headerLeading && (
        <FeedControls>
          <View
            className="pointer-events-box-none items-center justify-center"
            style={[
              { paddingHorizontal: CLIP_RAIL_PRESENTATION.endInset },
              isCompact ? { height: 28, marginTop: 2 } : { height: 30, marginTop: 6 },
            ]}
          >
            {headerLeading}
          </View>
        </FeedControls>
      )}
      <View className="rounded-t-sheet bg-sheet" style={SHEET}>
        <Text typography="subheading" weight="bold" aria-live="polite">
          {props.title}
        </Text>
        <Text typography="detail" className="text-ink-secondary">
          {props.description}
        </Text>
        {onRetry && (
          <AppButton variant="outline" size="lg" isDisabled={busy} onPress={onRetry}>
            {t('重试')}
          </AppButton>
        )}
        <AppButton variant="ghost" size="lg" onPress={props.onBack}>
          {t('继续看视频')}
        </AppButton>
      </View>
      <AwaitingIndicator active={busy} />
    </View>
  )
}
