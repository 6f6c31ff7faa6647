import type { ReactNode } from 'react'
import { t } from '@/i18n/translator'
import { UnfinishedPage } from '@/ui/UnfinishedPage'

export type YoutubeImmersionControllerProps = {
  active: boolean
  guest?: boolean
  spaceId?: string | null
  supportLanguage: string
  streakCount?: number | null
  bottomSpace: ReactNode
  /** Something of the page covers the whole screen. */
  onCoveredChange: (covered: boolean) => void
  onRequireAccount?: () => void
}

export function YoutubeImmersionController(props: YoutubeImmersionControllerProps) {
  const { bottomSpace, onRequireAccount } = props
  return (
    <>
      <UnfinishedPage
        title={t('精听')}
        icon="clip.listening"
        action={onRequireAccount && { label: t('登录或注册'), onPress: onRequireAccount }}
      />
      {bottomSpace}
    </>
  )
}
