import type { ComponentType } from 'react'
import { ScrollView, View } from 'react-native'
import { t } from '@/i18n/translator'
import { Button } from '@/ui/Button'
import { PanelHeading, type PanelProps } from '@/ui/Panel'
import { Text } from '@/ui/Text'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import type { CourseStage } from '../model/courseStageGroups'
import { RaisedButton } from './RaisedButton'
import { stageCounts } from './stageTexts'

export type StageSheetProps = {
  /** What holds it: a window of its own, or a panel in the window that is open already. */
  Panel: ComponentType<PanelProps>
  stage: CourseStage
  onDismiss: () => void
  onConfirm: () => void
}

const { dialogGap, actionRadius } = COURSE_PATH_LAYOUT.selector

export function CourseSelectionOverlay({
  kind,
  ...sheet
}: StageSheetProps & { kind: 'jump' | 'details' }) {
  return kind === 'jump' ? <JumpSheet {...sheet} /> : <DetailsSheet {...sheet} />
}

function JumpSheet({ Panel, stage, onDismiss, onConfirm }: StageSheetProps) {
  const question = t('跳级到「{{stage}}」？', { stage: stage.title })
  return (
    <Panel label={question} onClose={onDismiss} testID="course-stage-jump-dialog">
      <PanelHeading title={question} onClose={onDismiss}>
        <Text typography="detail" className="text-ink-secondary">
          {t('从这一阶段的第一节开始。')}
        </Text>
      </PanelHeading>
      <View className="flex-row" style={{ gap: dialogGap }}>
        <JumpAction confirm={false} onPress={onDismiss} />
        <JumpAction confirm onPress={onConfirm} />
      </View>
    </Panel>
  )
}

function JumpAction({ confirm, onPress }: { confirm: boolean; onPress: () => void }) {
  return (
    <View className="flex-1">
      <RaisedButton
        testID={confirm ? 'course-stage-confirm' : 'course-stage-cancel'}
        lip={confirm ? 'bg-learning' : 'bg-rule'}
        face={confirm ? 'bg-action px-2' : 'border border-card-rim bg-canvas px-2'}
        radius={actionRadius}
        onPress={onPress}
      >
        <Text
          typography="body"
          weight="bold"
          className={confirm ? 'text-action-foreground' : 'text-ink'}
        >
          {t(confirm ? '确定' : '取消')}
        </Text>
      </RaisedButton>
    </View>
  )
}

function DetailsSheet({ Panel, stage, onDismiss }: StageSheetProps) {
  return (
    <Panel
      label={stage.title}
      onClose={onDismiss}
      testID="course-stage-details-dialog"
      className="max-h-4/5 gap-3"
    >
      <Text typography="caption" className="text-ink-secondary">
        {t('课程阶段')}
      </Text>
      <Text typography="heading" weight="bold" role="heading">
        {stage.title}
      </Text>
      {Boolean(stage.subtitle) && <Text typography="body">{stage.subtitle}</Text>}
      <Text typography="detail" className="text-ink-secondary">
        {stageCounts(stage)}
      </Text>
      <ScrollView className="shrink grow-0" contentContainerClassName="gap-3">
        {stage.chapters.map(({ id, title }) => (
          <Text key={id} typography="body" weight="medium">
            {title}
          </Text>
        ))}
      </ScrollView>
      <Button testID="course-stage-details-close" variant="secondary" size="lg" onPress={onDismiss}>
        <Text>{t('返回')}</Text>
      </Button>
    </Panel>
  )
}
