import { useState, type ReactNode } from 'react'
import { View } from 'react-native'
import { FeedLayoutProvider } from '@/feed/pager/FeedLayout'
import { HorizontalBrowseProvider } from '@/feed/pager/HorizontalBrowse'
import { t } from '@/i18n/translator'
import { longTranscript } from '@/playback/subtitles/sampleTranscripts.fixture'
import { AppButton } from '@/ui/AppButton'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { RecallPage } from './page/RecallPage'
import type { RecallPageProps } from './page/RecallPageProps'
import { RecallNotice } from './RecallNotice'
import { RecallSaveNotice } from './RecallSaveNotice'
import { RecallSkipConfirmation } from './RecallSkipConfirmation'
import { sampleItem, SCHEDULES } from './sampleItem.fixture'

const nothing = () => {}
const PORTRAIT = { digest: '', byteCount: 0, width: 9, height: 16 }
const building = sampleItem({ schedule: SCHEDULES[2] })
const long = sampleItem({ transcript: longTranscript })

const inFeed = (children: ReactNode) => (
  <View className="-mx-page h-[720px]">
    <FeedLayoutProvider>{children}</FeedLayoutProvider>
  </View>
)

const question = (props: Partial<RecallPageProps>) => (
  <HorizontalBrowseProvider index={props.extraClip ? 1 : 0} total={3}>
    <RecallPage
      {...{ active: true, moving: false, busy: false, revealed: false, paused: true }}
      {...{ onClaim: nothing, onUndoWrong: nothing, onNext: nothing }}
      item={sampleItem()}
      mediaAttempt={0}
      onReplayWord={nothing}
      onRetryMedia={nothing}
      {...props}
    />
  </HorizontalBrowseProvider>
)
const page = (props: Partial<RecallPageProps>) => inFeed(question(props))

export const recallPageStates: ComponentStates = {
  name: 'RecallPage',
  states: {
    'a word that was just met': () => page({}),
    'a word that does without its sentence': () => page({ item: building }),
    'a long sentence over a portrait clip': () =>
      page({ item: sampleItem({ transcript: longTranscript, poster: PORTRAIT }) }),
    known: () => page({ draftRecalled: true }),
    'known again, in a sentence that is too long': () => page({ item: long, draftRecalled: true }),
    'not known': () => page({ item: building, draftRecalled: false }),
    skipped: () => page({ revealed: true, response: { recalled: null, at: '' } }),
    'a further example': () => page({ extraClip: building.card.clip, draftRecalled: true }),
    'the video failed': () => page({ mediaError: t('无法加载视频，请重试。') }),
    'the video failed under the answer': () =>
      page({ draftRecalled: false, mediaError: t('无法加载视频，请重试。') }),
    'the answer was not saved': () =>
      inFeed(
        <>
          {question({ draftRecalled: false })}
          <RecallSaveNotice
            error={t('这次回答未能保存，请重试。')}
            busy={false}
            onRetry={nothing}
          />
        </>,
      ),
  },
}

export const recallNoticeStates: ComponentStates = {
  name: 'RecallNotice',
  states: {
    preparing: () =>
      inFeed(
        <RecallNotice
          title={t('正在准备复习')}
          description={t('正在为学过的表达挑选合适的视频。准备好后开始。')}
          busy
          onBack={nothing}
        />,
      ),
    failed: () =>
      inFeed(
        <RecallNotice
          title={t('暂时无法准备复习')}
          description={t('暂时无法读取复习材料，请重试。')}
          busy={false}
          onRetry={nothing}
          onBack={nothing}
        />,
      ),
  },
}

function SkipSample() {
  const [open, setOpen] = useState(false)
  const close = () => setOpen(false)
  return (
    <>
      <AppButton onPress={() => setOpen(true)}>{t('跳过')}</AppButton>
      <RecallSkipConfirmation open={open} onCancel={close} onConfirm={close} />
    </>
  )
}

export const skipConfirmationStates: ComponentStates = {
  name: 'RecallSkipConfirmation',
  states: { 'behind its button': () => <SkipSample /> },
}
