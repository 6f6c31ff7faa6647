import { Pressable } from 'react-native'
import type { PressableProps } from 'react-native'
import { pressOpacity, toggledState } from '@/ui/pressFeedback'
import type { WordCardSpeech } from '../StandardWordCardPage'

type SpokenTextProps = Pick<PressableProps, 'children' | 'testID'> & {
  text: string
  reading?: string
  speech: WordCardSpeech
  /** In place of what it shows. */
  label?: string
  className?: string
}

/** Speaks its text at a press. Where nothing can be spoken it is no button. */
export function SpokenText({ text, reading, speech, label, ...pressable }: SpokenTextProps) {
  const { onSpeakText, speakingText } = speech
  return (
    <Pressable
      {...pressable}
      {...(onSpeakText && {
        role: 'button',
        'aria-label': label,
        ...toggledState(speakingText === text),
      })}
      disabled={!onSpeakText}
      onPress={() => onSpeakText?.(text, reading)}
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
    />
  )
}
