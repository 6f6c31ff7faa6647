import { useRef, useState } from 'react'
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ClipReview } from '@/learning/reports/ClipReview'
import type { SequenceMode } from '@/playback/sequence/playbackSequence'
import { usePlaybackSpeed } from '@/playback/sequence/usePlaybackSpeed'
import type { SubtitleMode } from '@/playback/subtitles/SubtitlePanel'
import { AppButton } from '@/ui/AppButton'
import { ClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { ClipInfoRows } from './ClipInfoRows'
import { MasteryAction } from './mastery/MasteryAction'
import { PlaybackOptionGroup, SUBTITLE_MODE_OPTIONS } from './options/PlaybackOptionGroup'
import { PlaybackSequenceSection } from './options/PlaybackSequenceSection'
import { PlaybackSpeedSection } from './options/PlaybackSpeedSection'
import { ManagerReview } from './review/ManagerReview'
import { ReportSection } from './review/ReportSection'
import { ClipSaveAction } from './save/ClipSaveAction'
import { ClipActionSheet } from './sheet/ClipActionSheet'

const nothing = () => {}
const clipId = 'clp_0123456789abcdef0123456789abcdef'
const titles = { en: 'A quiet morning', 'zh-CN': 'A quiet morning', 'zh-Hant': 'A quiet morning' }

const useSpeed = () => usePlaybackSpeed({ owner: 'guest', clipId, active: true })

function Rows() {
  const [saved, setSaved] = useState(false)
  const burstArmedRef = useRef(false)
  const [subtitles, setSubtitles] = useState<SubtitleMode>('bilingual')
  const [mode, setMode] = useState<SequenceMode>('contrast')
  const [repeatLoop, setRepeatLoop] = useState(false)
  return (
    <>
      <ClipSaveAction
        {...{ saved, burstArmedRef }}
        scope={clipId}
        label={t(saved ? '已收藏' : '收藏')}
        onPress={() => {
          burstArmedRef.current = true
          setSaved(!saved)
        }}
      />
      <PlaybackOptionGroup
        label={t('字幕模式')}
        options={SUBTITLE_MODE_OPTIONS}
        value={subtitles}
        onChange={setSubtitles}
      />
      <PlaybackSpeedSection speed={useSpeed()} />
      <PlaybackSequenceSection sequence={{ mode, repeatLoop, setMode, setRepeatLoop }} />
      <ReportSection spaceId="" clipId={clipId} onReported={nothing} />
      <ClipInfoRows clipId={clipId} source={{ titles, season: 1, episode: 3 }} />
    </>
  )
}

function Sheet() {
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <AppButton variant="secondary" onPress={() => setOpen(true)}>
        {t('更多')}
      </AppButton>
      <ClipActionSheet isOpen={isOpen} onRequestClose={() => setOpen(false)} onClosed={nothing}>
        <Rows />
      </ClipActionSheet>
    </>
  )
}

function EvenPace() {
  return <PlaybackSpeedSection speed={{ ...useSpeed(), mode: 'uniform', persistenceError: true }} />
}

function Mastery() {
  const [mastered, setMastered] = useState(false)
  return (
    <ClipLightBackdrop value>
      <View className="items-start p-4">
        <MasteryAction
          enabled
          mastered={mastered}
          onConfirm={(finish) => finish().then(() => setMastered(true))}
          onUndo={() => setMastered(false)}
          onError={nothing}
        />
      </View>
    </ClipLightBackdrop>
  )
}

const review = (record: ClipReview | undefined, error: string | null = null) => (
  <ManagerReview
    review={record}
    error={error}
    checking={false}
    busy={false}
    choosingReason={false}
    onChooseReason={nothing}
    onRelease={nothing}
    onRevoke={nothing}
    onRetry={nothing}
  />
)

export const clipActionStates: ComponentStates = {
  name: 'ClipActions',
  states: {
    'the sheet': () => <Sheet />,
    'marking a word as known': () => <Mastery />,
    'its rows': () => (
      <View className="-mx-page">
        <Rows />
      </View>
    ),
    'an even pace that could not be stored': () => <EvenPace />,
    'a reported clip, for a manager': () =>
      review({
        qualified: true,
        openReporterCount: 3,
        reasons: [
          { reason: 'subtitle', count: 2 },
          { reason: 'other', count: 1, latestNote: 'Too dark to see anything.' },
        ],
      }),
    'a withdrawn clip': () => review({ qualified: false, openReporterCount: 0, reasons: [] }),
    'the review could not be read': () => review(undefined, t('操作失败，请稍后重试。')),
  },
}
