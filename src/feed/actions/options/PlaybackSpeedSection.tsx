import { Pressable, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { SPEED_LIMITS } from '@/playback/sequence/playbackSpeed'
import type { PlaybackSpeed } from '@/playback/sequence/usePlaybackSpeed'
import { Chip } from '@/ui/Chip'
import { cn } from '@/ui/classNames'
import { FieldError } from '@/ui/notices/notices'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { OptionSection } from './OptionSection'

const MANUAL_SPEED_PRESETS = [0.75, 1, 1.25, 1.5]
const SPEED_MODES = [
  { value: 'manual', label: '固定' },
  { value: 'uniform', label: '统一' },
] as const

const sameRate = (a: number, b: number) => Math.abs(a - b) < 0.001
const rateText = (rate: number) => `${Number(rate.toFixed(2))}×`
const targetText = (target: number) => t('{{target}} 拍/秒', { target: target.toFixed(1) })

export function PlaybackSpeedSection({ speed }: { speed: PlaybackSpeed }) {
  useTranslation()
  const isUniform = speed.mode === 'uniform'
  const isChanged = isUniform || !sameRate(speed.manual, 1)
  return (
    <OptionSection>
      <View className="flex-row items-center gap-2">
        <Text typography="body">{t('播放倍速')}</Text>
        <Text
          aria-live="polite"
          typography="detail"
          weight="medium"
          className={cn(
            'flex-1 tabular-nums',
            isChanged ? 'text-action-text' : 'text-ink-tertiary',
          )}
        >
          {isUniform ? targetText(speed.target) : rateText(speed.manual)}
        </Text>
        <ModeSwitch {...speed} />
      </View>
      {isUniform ? <UniformSpeed {...speed} /> : <ManualSpeed {...speed} />}
      {speed.persistenceError && <FieldError>{t('设置暂未保存，调整后重试')}</FieldError>}
    </OptionSection>
  )
}

function ModeSwitch({ mode, setMode }: PlaybackSpeed) {
  return (
    <View
      role="radiogroup"
      aria-label={t('倍速模式')}
      className="flex-row rounded-full bg-fill p-0.5"
    >
      {SPEED_MODES.map(({ value, label }) => (
        <Pressable
          key={value}
          role="radio"
          aria-checked={value === mode}
          hitSlop={{ top: 8, bottom: 8 }}
          onPress={() => value !== mode && setMode(value)}
          className={cn('h-7 justify-center rounded-full px-3', value === mode && 'bg-segment')}
        >
          <Text
            typography="footnote"
            weight="medium"
            className={cn(value !== mode && 'text-ink-secondary')}
          >
            {t(label)}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

function UniformSpeed({ target, rate, status, setTarget }: PlaybackSpeed) {
  const { minTarget, maxTarget, targetStep } = SPEED_LIMITS
  return (
    <View className="my-1 flex-row items-center gap-2 rounded-group bg-fill p-2.5">
      <SpeedStepButton
        step="slower"
        surface="canvas"
        disabled={target <= minTarget}
        onPress={() => setTarget(target - targetStep)}
      />
      <View className="flex-1 items-center">
        <Text typography="body" weight="semibold" className="tabular-nums">
          {targetText(target)}
        </Text>
        <Text typography="caption" className="text-center tabular-nums text-ink-secondary">
          {status === 'unavailable'
            ? t('当前片段暂不支持统一语速')
            : t('本条约 {{rate}}×', { rate: rate.toFixed(2) })}
        </Text>
      </View>
      <SpeedStepButton
        step="faster"
        surface="canvas"
        disabled={target >= maxTarget}
        onPress={() => setTarget(target + targetStep)}
      />
    </View>
  )
}

function ManualSpeed({ manual, setManual }: PlaybackSpeed) {
  const { minRate, maxRate, rateStep } = SPEED_LIMITS
  return (
    <View className="flex-row items-center gap-1">
      <View className="flex-1 flex-row flex-wrap gap-x-1">
        {MANUAL_SPEED_PRESETS.map((preset) => (
          <Chip
            key={preset}
            label={rateText(preset)}
            accessibilityLabel={`${t('播放倍速')} ${rateText(preset)}`}
            selected={sameRate(manual, preset)}
            onPress={() => !sameRate(manual, preset) && setManual(preset)}
          />
        ))}
      </View>
      <SpeedStepButton
        step="slower"
        disabled={manual <= minRate}
        onPress={() => setManual(manual - rateStep)}
      />
      <SpeedStepButton
        step="faster"
        disabled={manual >= maxRate}
        onPress={() => setManual(manual + rateStep)}
      />
    </View>
  )
}

type SpeedStepButtonProps = {
  step: 'slower' | 'faster'
  surface?: 'fill' | 'canvas'
  disabled: boolean
  onPress: () => void
}

function SpeedStepButton({ step, surface = 'fill', disabled, onPress }: SpeedStepButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={t(step === 'slower' ? '更慢' : '更快')}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      className={cn(
        'size-8 items-center justify-center rounded-full',
        surface === 'fill' ? 'bg-fill' : 'bg-canvas',
      )}
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed, disabled }) })}
    >
      <Text typography="title" weight="medium">
        {step === 'slower' ? '−' : '+'}
      </Text>
    </Pressable>
  )
}
