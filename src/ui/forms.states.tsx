import { View } from 'react-native'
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
        <Input aria-label="电子邮箱" placeholder="电子邮箱" />
        <Input aria-label="电子邮箱" defaultValue="learner@example.com" />
        <Input aria-label="电子邮箱" defaultValue="learner@example.com" editable={false} />
      </View>
    ),
    plain: () => <Input variant="plain" aria-label="搜索" placeholder="搜索单词" />,
  },
}

export const choiceCardStates: ComponentStates = {
  name: 'ChoiceCard',
  states: {
    'under a step header': () => (
      <View className="gap-3" role="radiogroup">
        <StepHeader step="2 / 5" title="你想怎样开始？" description="之后可以随时更改。" />
        <ChoiceCard title="从五十音开始" description="适合零基础" selected onPress={nothing} />
        <ChoiceCard title="直接看视频" description="已经认识假名" onPress={nothing} />
        <ChoiceCard title="参加测试" selected disabled onPress={nothing} />
      </View>
    ),
  },
}

export const awaitingStates: ComponentStates = {
  name: 'AwaitingIndicator',
  states: {
    'in a card': () => (
      <View className="h-16 justify-center rounded-group bg-fill px-4">
        <Text>加载中…</Text>
        <AwaitingIndicator />
      </View>
    ),
  },
}

export const modalPanelStates: ComponentStates = {
  name: 'ModalPanel',
  states: {
    open: () => (
      <ModalPanel visible title="每日目标" description="每天学几个新词？" onClose={nothing}>
        <Input aria-label="每日目标" defaultValue="10" />
      </ModalPanel>
    ),
  },
}
