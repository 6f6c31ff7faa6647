import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { ChoiceCard } from './ChoiceCard'
import type { ComponentStates } from './gallery/componentStates'
import { Input } from './Input'
import { ModalPanel } from './ModalPanel'
import { StepHeader } from './StepHeader'
import { Text } from './Text'
import { AwaitingIndicator } from './AwaitingIndicator'

const nothing = () => {}

export const inputStates: ComponentStates = {
  name: 'Input',
  states: {
    'empty, filled, not editable': () => (
      <View className="gap-3">
        <Input aria-label={t('邮箱')} placeholder={t('邮箱')} />
        <Input aria-label={t('邮箱')} defaultValue="learner@example.com" />
        <Input aria-label={t('邮箱')} defaultValue="learner@example.com" editable={false} />
      </View>
    ),
    plain: () => (
      <Input variant="plain" aria-label={t('查词')} placeholder={t('搜索词语、读音或释义')} />
    ),
  },
}

export const choiceCardStates: ComponentStates = {
  name: 'ChoiceCard',
  states: {
    'under a step header': () => (
      <View className="gap-3" role="radiogroup">
        <StepHeader step="2 / 5" title={t('选择课程阶段')} description={t('从选中的课节开始。')} />
        <ChoiceCard
          title={t('认识平假名')}
          description={t('从第 1 章开始')}
          selected
          onPress={nothing}
        />
        <ChoiceCard title={t('体验视频练习')} description={t('跳到这里')} onPress={nothing} />
        <ChoiceCard title={t('检验本阶段所学')} selected disabled onPress={nothing} />
      </View>
    ),
  },
}

export const awaitingStates: ComponentStates = {
  name: 'AwaitingIndicator',
  states: {
    'in a card': () => (
      <View className="h-16 justify-center rounded-group bg-fill px-4">
        <Text>{t('加载中…')}</Text>
        <AwaitingIndicator />
      </View>
    ),
  },
}

export const modalPanelStates: ComponentStates = {
  name: 'ModalPanel',
  states: {
    open: () => (
      <ModalPanel visible title={t('每日目标')} description={t('每日新词目标')} onClose={nothing}>
        <Input aria-label={t('每日目标')} defaultValue="10" />
      </ModalPanel>
    ),
  },
}
