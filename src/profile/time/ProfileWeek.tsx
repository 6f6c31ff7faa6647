import { useState } from 'react'
import { useWindowDimensions, View } from 'react-native'
import { formatNumber, t, useTranslation } from '@/i18n/translator'
import { shiftDay, startOfWeek, weekFrom, type LearningDay } from '@/learning/progress/learningDay'
import type { StreakProjection } from '@/learning/progress/projectStreak'
import type { StudyTimeDay, StudyTimeSummary } from '@/learning/progress/studyTime'
import { ModalPanel } from '@/ui/ModalPanel'
import { Text } from '@/ui/Text'
import { CARD } from '../Card'
import { formatDay } from '../formatDay'
import { axisTopMinutes } from './axisTopMinutes'
import { listeningLabel, MINUTE_MS } from './listeningLabel'
import { LocalizedText } from './LocalizedText'
import { MetricValue } from './MetricValue'
import { StudyTimeBreakdown } from './StudyTimeBreakdown'
import { longDate, WeekColumn } from './WeekColumn'

export type ProfileWeekProps = {
  studyTime: StudyTimeSummary
  streak: StreakProjection | null
  /** It stands in a card already. */
  embedded?: boolean
}

export const profileWeekLayout = { plotHeight: 96 } as const

/** The study time of each day of this week. */
export function ProfileWeek({ studyTime, streak, embedded = false }: ProfileWeekProps) {
  useTranslation()
  const [selected, select] = useState<LearningDay>()
  const [isReadoutOpen, setReadoutOpen] = useState(false)
  const plotHeight = profileWeekLayout.plotHeight * Math.max(1, useWindowDimensions().fontScale)

  const { today } = studyTime
  const entryOf = (day: LearningDay): StudyTimeDay =>
    studyTime.days.find((entry) => entry.day === day) ?? { day, ms: 0, courseMs: 0, videoMs: 0 }
  const week = weekFrom(startOfWeek(today)).map(entryOf)
  const focus = week.find(({ day }) => day === selected && day <= today) ?? entryOf(today)
  const top = axisTopMinutes(Math.max(...week.map(({ ms }) => ms)))

  return (
    <View className={embedded ? 'gap-3 pt-1' : CARD}>
      <Heading sunday={startOfWeek(today)} weekMs={studyTime.weekMs} />
      <LocalizedText message="分钟" typography="micro" className="text-ink-tertiary" />
      <View className="flex-row gap-2">
        <Axis top={top} height={plotHeight} />
        <View className="flex-1 flex-row">
          <View
            className="absolute inset-x-0 justify-center border-y-[0.5px] border-rule"
            style={{ height: plotHeight }}
          >
            <View className="border-t-[0.5px] border-rule" />
          </View>
          {week.map(({ day, ms }) => (
            <WeekColumn
              key={day}
              day={day}
              today={today}
              ms={ms}
              share={Math.min(1, ms / (top * MINUTE_MS))}
              plotHeight={plotHeight}
              focused={day === focus.day}
              reached={streak?.days.includes(day) ?? false}
              onPress={() => {
                select(day)
                setReadoutOpen(true)
              }}
            />
          ))}
        </View>
      </View>
      <ModalPanel
        visible={isReadoutOpen}
        title={longDate(focus.day) + (focus.day === today ? ` · ${t('今天')}` : '')}
        onClose={() => setReadoutOpen(false)}
      >
        <View className="flex-row items-center justify-between">
          <LocalizedText message="当天学习" typography="detail" className="text-ink-secondary" />
          <MetricValue value={listeningLabel(focus.ms)} />
        </View>
        <StudyTimeBreakdown courseMs={focus.courseMs} videoMs={focus.videoMs} />
      </ModalPanel>
    </View>
  )
}

const shortDate = (day: LearningDay) => formatDay(day, { month: 'short', day: 'numeric' })

const Heading = ({ sunday, weekMs }: { sunday: LearningDay; weekMs: number }) => (
  <View className="flex-row flex-wrap items-baseline justify-between gap-x-3">
    <View className="flex-row items-baseline gap-2">
      <LocalizedText
        message="本周学习"
        typography="detail"
        weight="medium"
        className="text-ink-secondary"
      />
      <MetricValue value={listeningLabel(weekMs)} />
    </View>
    <Text typography="caption" className="text-ink-tertiary">
      {shortDate(sunday)} – {shortDate(shiftDay(sunday, 6))}
    </Text>
  </View>
)

/** Each number is centred on its rule, and so half of the outer two stands beyond the plot. */
const Axis = ({ top, height }: { top: number; height: number }) => (
  <View aria-hidden style={{ height }}>
    <View className="-my-2 flex-1 items-end justify-between">
      {[top, top / 2, 0].map((minutes) => (
        <Text key={minutes} typography="caption" className="text-ink-tertiary tabular-nums">
          {formatNumber(minutes)}
        </Text>
      ))}
    </View>
  </View>
)
