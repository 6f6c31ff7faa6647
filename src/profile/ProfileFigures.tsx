import { useState } from 'react'
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { MyLearningProps } from './MyLearning'
import { profileHeaderLayout } from './profileHeaderLayout'
import { Stat } from './Stat'
import { listeningLabel } from './time/listeningLabel'
import { UNKNOWN_VALUE } from './time/MetricValue'
import { StudyTimeBreakdown } from './time/StudyTimeBreakdown'

type ProfileFiguresProps = Pick<
  MyLearningProps,
  'studyTime' | 'streakCount' | 'mastered' | 'masteredToday' | 'onStreak' | 'onSignIn'
>

const { statsGap, statsBottom } = profileHeaderLayout

/** Streak, study time and mastered words. A guest sees none of them, and each asks to sign in. */
export function ProfileFigures(props: ProfileFiguresProps) {
  const { studyTime, streakCount, mastered, masteredToday, onStreak, onSignIn } = props
  const [isUnfolded, setUnfolded] = useState(false)
  const isKnown = (figure?: number | null): figure is number => !onSignIn && figure != null
  const worded = (figure: number | null | undefined, word: (count: number) => string) =>
    isKnown(figure) ? word(figure) : UNKNOWN_VALUE
  return (
    <View className="gap-3 px-page" style={{ marginTop: statsGap, paddingBottom: statsBottom }}>
      <View className="flex-row">
        <Stat
          label={t('连续学习')}
          value={worded(streakCount, (count) => t('{{count}} 天', { count }))}
          arrow
          onPress={onSignIn ?? onStreak}
        />
        <Divider />
        <Stat
          label={t('累计学习')}
          value={worded(studyTime?.totalMs, listeningLabel)}
          wide
          expanded={studyTime ? isUnfolded : undefined}
          onPress={onSignIn ?? (studyTime ? () => setUnfolded(!isUnfolded) : undefined)}
        />
        <Divider />
        <Stat
          label={t('已掌握')}
          value={worded(mastered, (count) => t('{{count}} 词', { count }))}
          annotation={isKnown(mastered) && masteredToday ? `+${masteredToday}` : undefined}
          onPress={onSignIn}
        />
      </View>
      {isUnfolded && studyTime && !onSignIn && (
        <View className="rounded-group bg-canvas p-card">
          <StudyTimeBreakdown courseMs={studyTime.courseMs} videoMs={studyTime.videoMs} />
        </View>
      )}
    </View>
  )
}

const Divider = () => <View className="my-2.5 border-l-[0.5px] border-rule" />
