/*
 * Renders a one-row strip that sums up the learner's answers. The chosen daily word count selects
 * both the pace, which gives the month's total, and the minutes a day. The last slot shows the
 * reminder time if notifications are on, otherwise the course name. Wording goes through pickCopy
 * with the locale, and sizes come from the layout table.
 */
import { View } from 'react-native'
import { formatStreakTargetDate, pickCopy } from '@/onboarding/answers/copy'
import type { LevelId, MagicAnswers } from '@/onboarding/answers/magicAnswers'
import { getPaceOptions } from '@/onboarding/answers/options'
import { Text } from '@/ui/Text'
import type { TextProps } from '@/ui/Text'
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from './blueprintLayout'

type PlanSummaryProps = { answers: MagicAnswers; notificationsEnabled: boolean; locale: string }

const TARGET_DAYS = 30
/**
 * Keyed by words a day, so 10 words stand for 7 minutes. A new daily word count needs an entry
 * here, or the strip has no minutes to show.
 */
const MINUTES_A_DAY = { 5: 3, 10: 7, 15: 12, 20: 18 }
const COURSES: Record<LevelId, [english: string, chinese: string]> = {
  nothing: ['Kana', '假名微课'],
  words: ['Basic', '基础微课'],
  basic_conversations: ['Daily (A1)', '日常对话'],
  various_topics: ['Natural (A2)', '常速口语'],
  advanced: ['Native (B1+)', '地道精听'],
}

/**
 * The pair is spread into pickCopy, so English has to stay first in COURSES.
 */
export const courseLabel = (level: LevelId, locale: string) => pickCopy(locale, ...COURSES[level])

/** The plan in one line: where it leads in a month, what it takes a day, and when. */
export function PlanSummary({ answers, notificationsEnabled, locale }: PlanSummaryProps) {
  const { dailyWords, reminderTime, level } = answers
  const paces = getPaceOptions(locale)
  // An unmatched word count falls back to the second pace, which therefore has to exist.
  const { thirtyDayWords } = paces.find(({ words }) => words === dailyWords) ?? paces[1]!
  const minutes = MINUTES_A_DAY[dailyWords]
  return (
    <View
      testID="blueprint-plan-summary"
      className="flex-row items-center justify-between border-[0.5px] border-card-rim bg-canvas shadow-card"
      style={{
        paddingHorizontal: LAYOUT.metaStripPadH,
        paddingVertical: LAYOUT.metaStripPadV,
        borderRadius: LAYOUT.metaStripRadius,
      }}
    >
      <View className="flex-row gap-1">
        <Item>{formatStreakTargetDate(TARGET_DAYS, locale)}</Item>
        <Item weight="bold" className="text-action-text">
          {pickCopy(locale, `+${thirtyDayWords} words`, `+${thirtyDayWords} 词`)}
        </Item>
      </View>
      <Divider />
      <Item>{pickCopy(locale, `${minutes}m/day`, `${minutes} 分钟/天`)}</Item>
      <Divider />
      {notificationsEnabled ? (
        <Item>{pickCopy(locale, `${reminderTime} nudge`, `${reminderTime} 提醒`)}</Item>
      ) : (
        <Item className="text-ink-secondary">{courseLabel(level, locale)}</Item>
      )}
    </View>
  )
}

/**
 * The props are spread last, so a caller's weight replaces the semibold default.
 */
const Item = (props: TextProps) => (
  <Text typography="caption" weight="semibold" numberOfLines={1} {...props} />
)

const Divider = () => (
  <View
    className="bg-rule"
    style={{ width: LAYOUT.metaDividerWidth, height: LAYOUT.metaDividerHeight }}
  />
)
