import { View } from 'react-native'
import { FeedLayoutProvider } from '@/feed/pager/FeedLayout'
import { HorizontalBrowseProvider } from '@/feed/pager/HorizontalBrowse'
import { t } from '@/i18n/translator'
import { longTranscript } from '@/playback/subtitles/sampleTranscripts.fixture'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { AudioCues } from './AudioCues'
import type { AudioVisual } from './AudioCues'
import { LearningFlowScreen } from './LearningFlowScreen'
import type { LearningFlowScreenProps } from './LearningFlowScreenProps'
import { sampleStep } from './sampleStep.fixture'

const nothing = () => {}
const PORTRAIT = { digest: '', byteCount: 0, width: 9, height: 16 }

const page = (props: Partial<LearningFlowScreenProps>) => (
  <View className="-mx-page h-[720px]">
    <FeedLayoutProvider>
      <HorizontalBrowseProvider index={1} total={4}>
        <LearningFlowScreen
          step={sampleStep()}
          spaceId=""
          active={false}
          prepared={false}
          onPlaybackEnded={nothing}
          onPlaybackError={nothing}
          onConfirmMastery={async () => {}}
          onRequireAccount={nothing}
          {...props}
        />
      </HorizontalBrowseProvider>
    </FeedLayoutProvider>
  </View>
)

export const learningFlowStates: ComponentStates = {
  name: 'LearningFlowScreen',
  states: {
    'waiting for its video': () => page({}),
    'a portrait clip': () => page({ step: sampleStep({ poster: PORTRAIT }) }),
    'a sentence that is too long': () => page({ step: sampleStep({ transcript: longTranscript }) }),
    'the video failed': () => page({ mediaError: new Error(), onRetryMedia: nothing }),
    'the progress was not saved, and the sentence is too long for the room left': () =>
      page({ persistenceError: t('加载失败，请重试'), onRetryPersistence: nothing }),
  },
}

const cues = (visual: Partial<AudioVisual>) => (
  <View className="h-16">
    <AudioCues
      frame={{ left: 0, top: 0, width: 300, height: 64 }}
      visual={{ loading: false, showVerifyCue: false, progress: null, ...visual }}
    />
  </View>
)

export const audioCueStates: ComponentStates = {
  name: 'AudioCues',
  states: {
    loading: () => cues({ loading: true }),
    'back at the clip': () => cues({ showVerifyCue: true, progress: 0.456 }),
    'a notice': () => cues({ notice: '标准发音加载超时，已播原片', loading: true }),
  },
}
