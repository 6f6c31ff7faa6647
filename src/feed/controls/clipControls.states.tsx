/*
 * Supplies sample drawings of the clip controls in two sets, one on a light backdrop and one over
 * media. Both sets reuse the same builder functions, and only the first wraps them in
 * ClipLightBackdrop, so the two show the same content under different colours. Each state is a
 * function, so translated labels and sample meanings are looked up when it is drawn, not when the
 * module loads.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { bundledContent } from '@/i18n/languages'
import { interfaceLanguage, t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { AssistantClipEntry } from './AssistantClipEntry'
import { AudioWaveBars } from '@/ui/AudioWaveBars'
import { ClipAction } from './ClipAction'
import { ClipCenterPause } from './ClipCenterPause'
import { ClipHeaderMoreButton } from './ClipHeaderMoreButton'
import { ClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { ClipSequenceToggleButton } from './ClipSequenceToggleButton'
import { ClipSideAction } from './ClipSideAction'
import { ClipTargetHeader } from './ClipTargetHeader'

const nothing = () => {}

/**
 * Shared by the action bar and the rail. It covers resting, active, disabled and busy, so a new
 * look for ClipSideAction belongs here to appear in both sets.
 */
const actions = () => (
  <>
    <ClipSideAction icon="clip.save" label={t('收藏')} onPress={nothing} />
    <ClipSideAction icon="clip.save" iconWeight="fill" label={t('收藏')} active onPress={nothing} />
    <ClipSideAction
      icon="clip.mastered"
      label={t('已掌握')}
      tone="known"
      active
      onPress={nothing}
    />
    <ClipSideAction icon="clip.mastered" label={t('已掌握')} disabled onPress={nothing} />
    <ClipSideAction icon="clip.more" label={t('更多')} busy onPress={nothing} />
    <AssistantClipEntry active onOpen={nothing} />
  </>
)

/**
 * Picks the sample text for the current interface language at the time of the call.
 */
const meaning = (en: string, zhCN: string, zhHant: string) =>
  bundledContent({ en, 'zh-CN': zhCN, 'zh-Hant': zhHant }, interfaceLanguage())

/**
 * The first header is speaking and so fills both side slots. The second has a long word and no
 * wave, but keeps the empty left slot because its onPress brings the info icon.
 */
const headers = () => (
  <View className="gap-6">
    <ClipTargetHeader
      target="食べた"
      baseForm="食べる"
      meaning={meaning('to eat', '吃', '吃')}
      speaking
      onPress={nothing}
    />
    <ClipTargetHeader
      target="ダウンロードして"
      baseForm="ダウンロードする"
      meaning={meaning('to download', '下载', '下載')}
      onPress={nothing}
    />
  </View>
)

/**
 * Without onPress there is no info icon, and nothing is being said, so neither side slot is
 * reserved. Without baseForm the meaning has the second row to itself.
 */
const longMeaning = () => (
  <ClipTargetHeader
    target="お疲れ様でした"
    meaning={meaning(
      'good work today (said when work is over, and to say goodbye)',
      '辛苦了（工作结束时的问候，也用来道别）',
      '辛苦了（工作結束時的問候，也用來道別）',
    )}
  />
)

/**
 * The bare `value` prop means true, which is what turns the light colours on.
 */
const light = (drawing: ReactNode) => <ClipLightBackdrop value>{drawing}</ClipLightBackdrop>

export const clipControlStates: ComponentStates = {
  name: 'Clip controls',
  states: {
    'target word': () => light(headers()),
    'a meaning too long for its line': () => light(longMeaning()),
    'action bar': () =>
      light(
        <View className="flex-row flex-wrap items-center gap-x-4 gap-y-3">
          {actions()}
          <ClipSequenceToggleButton active bubbleMessage="" bubbleNonce={0} onPress={nothing} />
          <ClipSequenceToggleButton
            active={false}
            bubbleMessage=""
            bubbleNonce={0}
            onPress={nothing}
          />
          <AudioWaveBars />
          <ClipHeaderMoreButton onPress={nothing} />
        </View>,
      ),
  },
}

/**
 * The builders are passed as they are, without the light wrapper, so the headers take their media
 * colours and text shadow.
 */
export const clipMediaControlStates: ComponentStates = {
  name: 'Clip controls over media',
  ground: 'media',
  states: {
    'target word': headers,
    'a meaning too long for its line': longMeaning,
    rail: () => (
      <View className="flex-row flex-wrap items-start gap-x-10 gap-y-4">{actions()}</View>
    ),
    pills: () => (
      <View className="flex-row gap-3">
        <ClipAction emphasis="primary">{t('重试')}</ClipAction>
        <ClipAction>{t('稍后再试')}</ClipAction>
      </View>
    ),
    paused: () => (
      <View className="h-40">
        <ClipCenterPause playing={false} onToggle={nothing} />
      </View>
    ),
  },
}
