import { useMemo, useState } from 'react'
import type { LearningPagerGroup } from '@/feed/pager/LearningPagerGroup'
import type { MagicAnswers } from '@/onboarding/answers/magicAnswers'
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import type { LiveTrialBeat } from './LiveTrialBeat'
import { buildTierLiveTrialBundle } from './liveTrialBundle'
import type { LiveTrialBundle, LiveTrialClip } from './liveTrialBundle'

export type LiveTrialInputs = {
  /** In place of the level's own: the first word, and two voices of the second. */
  clips?: readonly [LiveTrialClip, LiveTrialClip, LiveTrialClip]
  answers: MagicAnswers
  beat: LiveTrialBeat
  locale?: string
  onChangeBeat: (beat: LiveTrialBeat) => void
  onChangeAnswers: (change: Partial<MagicAnswers>) => void
  onBack: () => void
  onComplete: () => void
}

export type LiveTrial = ReturnType<typeof useLiveTrial>

const INTRO_GROUP = 'trial-intro'
const FOCUS_GROUP = 'trial-focus'
const BEAT_BEFORE = {
  'word-unlocked': 'tap-word',
  'tap-word': 'swipe-scene',
  'swipe-scene': 'scroll-word',
} as const
const NEXT_SEQUENCE = { clip: 'contrast', contrast: 'word_first', word_first: 'clip' } as const

/** Turns the learner's moves into beats. Nothing moves on by itself. */
export function useLiveTrial({ locale = 'en', ...inputs }: LiveTrialInputs) {
  const { clips, answers, beat, onChangeBeat, onComplete } = inputs
  const { level } = answers
  const bundle = useMemo(
    (): LiveTrialBundle =>
      clips
        ? { introClip: clips[0], focusTakes: clips.slice(1) }
        : buildTierLiveTrialBundle({ level }, locale),
    [clips, level, locale],
  )
  const [isMoving, setIsMoving] = useState(false)
  // A learner who comes back to a later beat has left the first voice behind.
  const [focusIndex, setFocusIndex] = useState(1)
  const [bubbleNonce, setBubbleNonce] = useState(0)
  const [muted, setMuted] = useState(false)
  const [replayNonce, setReplayNonce] = useState(0)

  const { introClip, focusTakes } = bundle
  const hasChosen = beat === 'tap-word' || beat === 'word-unlocked'
  const focusClip = focusTakes[hasChosen ? Math.min(focusIndex, focusTakes.length - 1) : 0]!
  const shownClip = beat === 'scroll-word' ? introClip : focusClip
  const { groups, readyPageIds } = useMemo(
    () => pagesOf(bundle, focusClip.id),
    [bundle, focusClip.id],
  )

  function playAloud() {
    setMuted(false)
    setReplayNonce((nonce) => nonce + 1)
  }

  function enterVoices() {
    setFocusIndex(0)
    onChangeBeat('swipe-scene')
  }

  function selectVoice(index: number) {
    if (!focusTakes[index]) return
    triggerOnboardingFeedback('swipe_boundary', 'Live Trial 左右换声（纯触感让位日语原声）')
    playAloud()
    setFocusIndex(index)
    if (beat === 'swipe-scene' && index > 0) onChangeBeat('tap-word')
  }

  /** The props of the feed's pager. */
  const pager = {
    groups,
    readyPageIds,
    selectedId: shownClip.id,
    onMotionChange: setIsMoving,
    onSelect: (pageId: string) => selectVoice(focusTakes.findIndex(({ id }) => id === pageId)),
    onSelectGroup(groupId: string) {
      triggerOnboardingFeedback('swipe_boundary', 'Live Trial 上下换词（纯触感让位日语原声）')
      playAloud()
      if (groupId === INTRO_GROUP) onChangeBeat('scroll-word')
      else if (beat === 'scroll-word') enterVoices()
    },
  }

  return {
    ...bundle,
    pager,
    locale,
    answers,
    beat,
    shownClip,
    isMoving,
    muted,
    replayNonce,
    bubbleNonce,
    playAloud,
    selectVoice,
    complete: () => onComplete(),
    closeCard: () => onChangeBeat('tap-word'),
    pressSwipeCue() {
      triggerOnboardingFeedback('swipe_boundary', 'Live Trial 换下一个高频词（纯触感）')
      setMuted(false)
      enterVoices()
    },
    unlock() {
      if (beat !== 'tap-word') return
      triggerOnboardingFeedback('aha_unlock', `Live Trial 点中「${shownClip.targetWord}」Aha 解锁`)
      onChangeBeat('word-unlocked')
    },
    toggleMuted() {
      triggerOnboardingFeedback('tick', muted ? 'Live Trial 开启原声' : 'Live Trial 静音')
      if (muted) playAloud()
      else setMuted(true)
    },
    switchSequence() {
      triggerOnboardingFeedback('tick', '切换音序对照模式')
      inputs.onChangeAnswers({ audioSequence: NEXT_SEQUENCE[answers.audioSequence] })
      setBubbleNonce((nonce) => nonce + 1)
    },
    back() {
      if (beat === 'scroll-word') return inputs.onBack()
      if (beat === 'tap-word') setFocusIndex(0)
      onChangeBeat(BEAT_BEFORE[beat])
    },
    skip() {
      triggerOnboardingFeedback('silent_skip', 'Live Trial 跳过（静默克制）')
      onComplete()
    },
  }
}

function pagesOf({ introClip, focusTakes }: LiveTrialBundle, focusId: string) {
  const focusIds = focusTakes.map(({ id }) => id)
  const groups: LearningPagerGroup[] = [
    { id: INTRO_GROUP, ids: [introClip.id], selectedId: introClip.id },
    { id: FOCUS_GROUP, ids: focusIds, selectedId: focusId },
  ]
  return { groups, readyPageIds: [INTRO_GROUP, FOCUS_GROUP, introClip.id, ...focusIds] }
}
