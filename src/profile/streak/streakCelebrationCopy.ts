import { t } from '@/i18n/translator'
import { ROUND_DAYS, type StreakCelebration } from '@/learning/streak/projectStreakCelebration'

export type StreakCelebrationCopy = { title: string; message: string | null; action: string }

export const streakCelebrationCopy = (celebration: StreakCelebration): StreakCelebrationCopy => ({
  title: titleOf(celebration),
  message: messageOf(celebration),
  action: actionOf(celebration),
})

function titleOf({ stage, streak }: StreakCelebration): string {
  if (stage === 'first') return t('开启每日学习的新习惯！')
  if (stage === 'week') return t('整整一周，每天都有新收获！')
  if (stage === 'fortnight') return t('连续两周，坚持学习与成长！')
  if (stage === 'month') return t('坚持学习，完成一个月！')
  return t('连续学习 {{count}} 天', { count: streak.current })
}

function messageOf({ roundDay }: StreakCelebration): string | null {
  if (roundDay === 1) return t('每天回来，让学习成为日常。')
  return roundDay === ROUND_DAYS ? t('为这段时间的坚持与成长，庆祝一下。') : null
}

function actionOf({ nextGoal, roundDay }: StreakCelebration): string {
  if (nextGoal) return t('我要坚持 {{count}} 天', { count: nextGoal })
  return roundDay === ROUND_DAYS ? t('再坚持一个月') : t('明天继续学习')
}
