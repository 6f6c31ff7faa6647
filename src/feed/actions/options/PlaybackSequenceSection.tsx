import { Pressable, View } from 'react-native'
import { t, useTranslation, type SourceText } from '@/i18n/translator'
import type { SequenceMode } from '@/playback/sequence/playbackSequence'
import { cn } from '@/ui/classNames'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { OptionSection } from './OptionSection'
import { OptionChips } from './PlaybackOptionGroup'

export type SequenceControl = {
  mode: SequenceMode
  repeatLoop: boolean
  setMode: (mode: SequenceMode) => void
  setRepeatLoop: (repeatLoop: boolean) => void
}

const SEQUENCE_MODE_OPTIONS = [
  { value: 'clip', label: '标准音对照·关闭' },
  { value: 'contrast', label: '精听对照' },
  { value: 'word_first', label: '词带句' },
] as const

const CAPTIONS: Record<SequenceMode, SourceText> = {
  clip: '循环原片，保持极速刷流',
  contrast: '原片 → 标准音 → 回听原片',
  word_first: '先读关键词 → 原片 → 标准音 → 回听原片',
}

const SWITCH = nativeVisualTokens.audioSequence

export function PlaybackSequenceSection({ sequence }: { sequence: SequenceControl }) {
  useTranslation()
  const { mode, setMode } = sequence
  const title = t('标准音对照')
  return (
    <OptionSection>
      <Described title={title} caption={t(CAPTIONS[mode])} />
      <OptionChips label={title} options={SEQUENCE_MODE_OPTIONS} value={mode} onChange={setMode} />
      {mode !== 'clip' && <RepeatSwitch {...sequence} />}
    </OptionSection>
  )
}

function RepeatSwitch({ repeatLoop, setRepeatLoop }: SequenceControl) {
  const title = t('每轮持续循环对照')
  const caption = t(
    repeatLoop ? '每轮重复原片与标准音，适合磨耳朵' : '首轮对照完成后，静默转为原片循环',
  )
  return (
    <Pressable
      testID="sequence-repeat-loop-toggle"
      role="switch"
      aria-label={title}
      aria-checked={repeatLoop}
      onPress={() => setRepeatLoop(!repeatLoop)}
      className="flex-row items-center justify-between gap-3 py-1"
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
    >
      <Described title={title} caption={caption} />
      <View
        className={cn('rounded-full', repeatLoop ? 'bg-action' : 'bg-rule')}
        style={{
          width: SWITCH.modeSwitchWidth,
          height: SWITCH.modeSwitchHeight,
          padding: SWITCH.modeSwitchKnobInset,
        }}
      >
        <View
          className="rounded-full bg-white"
          style={{
            width: SWITCH.modeSwitchKnobSize,
            height: SWITCH.modeSwitchKnobSize,
            transform: [{ translateX: repeatLoop ? SWITCH.modeSwitchTravel : 0 }],
          }}
        />
      </View>
    </Pressable>
  )
}

function Described({ title, caption }: { title: string; caption: string }) {
  return (
    <View className="shrink">
      <Text typography="body">{title}</Text>
      <Text typography="caption" className="text-ink-tertiary">
        {caption}
      </Text>
    </View>
  )
}
