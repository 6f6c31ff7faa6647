/*
 * Gallery states for the tools sheet, each drawn as a button that opens the real component.
 * `Opener` owns the open flag, and the states differ only in the props they hand to it. Callbacks
 * other than opening and closing do nothing, so pressing a row, chip or retry changes nothing on
 * screen.
 */
import { useState } from 'react'
import { t } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { nothing } from '../samples.fixture'
import { VocabularyTools, type VocabularyToolsProps } from './VocabularyTools'

/**
 * `open`, `onClose` and `onClosed` follow the spread, so a state can't override them. `actions`
 * precedes it, so a state may leave it out.
 */
function Opener(props: Pick<VocabularyToolsProps, 'title'> & Partial<VocabularyToolsProps>) {
  const [open, setOpen] = useState(false)
  return (
    <>
      <AppButton variant="secondary" onPress={() => setOpen(true)}>
        {props.title}
      </AppButton>
      <VocabularyTools
        actions={[]}
        {...props}
        open={open}
        onClose={() => setOpen(false)}
        onClosed={nothing}
      />
    </>
  )
}

const FILTERS = {
  sources: [{ id: 'n5', title: 'JLPT N5' }],
  source: 'n5',
  due: false,
  onSource: nothing,
  onDue: nothing,
  onReset: nothing,
}

export const vocabularyToolsStates: ComponentStates = {
  name: 'VocabularyTools',
  states: {
    collections: () => (
      <Opener
        word="直す"
        title={t('加入词集')}
        onBack={nothing}
        actions={[
          { id: 'a', label: 'Kitchen', selected: true },
          { id: 'b', label: 'Travel', selected: false },
          { id: 'new', label: t('创建词集并加入') },
        ]}
      />
    ),
    filters: () => (
      <Opener
        title={t('筛选词表')}
        filters={FILTERS}
        footer={{ label: t('应用筛选'), onPress: nothing }}
      />
    ),
    failed: () => (
      <Opener title={t('词集来源')} loading error={t('无法读取学习资料。')} onRetry={nothing} />
    ),
  },
}
