import type { ReactNode } from 'react'
import { t } from '@/i18n/translator'
import { UnfinishedPage } from '@/ui/UnfinishedPage'

export type StudyOverviewControllerProps = {
  spaceId: string
  rootBottomSpace: ReactNode
  active: boolean
  /** A change opens the management of wordbooks. */
  manageBooksNonce: number
  onCoveredChange: (covered: boolean) => void
}

export function StudyOverviewController({ rootBottomSpace }: StudyOverviewControllerProps) {
  return (
    <>
      <UnfinishedPage title={t('词汇')} icon="tab.vocab" />
      {rootBottomSpace}
    </>
  )
}
