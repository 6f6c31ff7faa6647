/*
 * Lists the gallery states of the subtitle panel and of its expanded sheet. They are drawn from
 * sample transcripts with callbacks that do nothing, so that highlights, selection and fitting
 * show without a player.
 */
import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { longTranscript, shortTranscript, unanalysedTranscript } from './sampleTranscripts.fixture'
import { SubtitleExpandedSheet } from './SubtitleExpandedSheet'
import { SubtitlePanel, type SubtitlePanelProps } from './SubtitlePanel'

const nothing = () => {}
/**
 * The key of a word in the short transcript. With ":0" added it names the first part of that word,
 * so one state below lights a part and another the word.
 */
const ATE = '7:8:2:0'

/**
 * Passing a height gives the panel a fixed frame and turns on its fitting; without one the frame
 * follows the content. The given props come last and so replace the defaults.
 */
const panel = (props: Partial<SubtitlePanelProps>, height?: number) => () => (
  <View style={{ height }}>
    <SubtitlePanel
      transcript={shortTranscript}
      mode="bilingual"
      autoFit={height !== undefined}
      onSelect={nothing}
      onSpeakSentence={nothing}
      onExpand={nothing}
      {...props}
    />
  </View>
)

export const subtitlePanelStates: ComponentStates = {
  name: 'SubtitlePanel',
  states: {
    'a word sounds in the clip': panel({ playingTokenIds: [`${ATE}:0`] }),
    'a word is selected': panel({ selectedKey: '7:8:1:1', mode: 'target' }),
    'spoken in standard pronunciation': panel({
      playingTokenIds: [ATE],
      audioHighlight: { mode: 'spotlight', tokenIds: [ATE], loading: false },
    }),
    'without an analysis': panel({ transcript: unanalysedTranscript, selectedKey: '寿司' }),
    'in smaller type': panel({ transcript: longTranscript }, 210),
    'too long for its room': panel(
      {
        transcript: longTranscript,
        audioHighlight: { mode: 'spotlight', tokenIds: [], loading: true },
      },
      130,
    ),
    'too long for one line, shrunk': panel({ singleLine: true, reading: 'きょうは すしを たべた' }),
  },
}

export const subtitleSheetStates: ComponentStates = {
  name: 'SubtitleExpandedSheet',
  states: {
    // A fixed height gives the sheet a bounded room for the long transcript.
    open: () => (
      <View className="-mx-page h-[420px]">
        <SubtitleExpandedSheet
          transcript={longTranscript}
          mode="bilingual"
          onSelect={nothing}
          onClose={nothing}
          onExplain={nothing}
        />
      </View>
    ),
  },
}
