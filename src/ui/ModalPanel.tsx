import type { ReactNode } from 'react'
import { t, useTranslation } from '@/i18n/translator'
import { PanelHeading } from './Panel'
import { PanelWindow } from './PanelWindow'
import { Text } from './Text'

/** Rises from the bottom over a dimmed screen. Every way out only asks the caller to close it. */
export function ModalPanel({
  visible,
  title,
  description,
  onClose,
  children,
}: {
  visible: boolean
  title: string
  description?: string
  onClose: () => void
  children?: ReactNode
}) {
  useTranslation()
  return (
    <PanelWindow visible={visible} label={title} scrimLabel={t('关闭弹层')} onClose={onClose}>
      <PanelHeading title={title} onClose={onClose}>
        {description !== undefined && (
          <Text typography="body" className="text-ink-secondary">
            {description}
          </Text>
        )}
      </PanelHeading>
      {children}
    </PanelWindow>
  )
}
