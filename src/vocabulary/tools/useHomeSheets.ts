import { useRef, useState } from 'react'
import { Keyboard } from 'react-native'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import type { StudyWrites } from '@/learning/study/writes/useStudyWrites'
import { NO_FILTER, type WordFilter } from '../home/useStatusPages'

type ToolsMode = 'word' | 'add' | 'sources' | 'filters' | 'progressHelp'

/** What the tools sheet holds. It stays while the sheet slides away. */
export type ToolsView = {
  mode: ToolsMode
  word?: StudyWord
  /** Where "add" was entered from. */
  returnMode?: 'word' | 'sources' | 'detail'
}

export type HomeSheets = ReturnType<typeof useHomeSheets>

/** Which of the home's two sheets is open, and the ways between them. */
export function useHomeSheets(writes: Pick<StudyWrites, 'pending' | 'clearError'>) {
  const [open, setOpen] = useState<'detail' | 'tools' | null>(null)
  const [tools, setTools] = useState<ToolsView>({ mode: 'filters' })
  const [detailWord, setDetailWord] = useState<StudyWord>()
  const [draft, setDraft] = useState(NO_FILTER)
  const afterClose = useRef<(() => void) | undefined>(undefined)
  const busy = writes.pending('membership')

  const show = (view: ToolsView) => {
    Keyboard.dismiss()
    writes.clearError()
    afterClose.current = undefined
    setTools(view)
    setOpen('tools')
  }
  /** What follows runs once the sheet has left the screen. */
  const close = (followUp?: () => void) => {
    if (busy) return
    const backToDetail = tools.returnMode === 'detail' ? () => setOpen('detail') : undefined
    // While it slides away it can be asked again, which must not undo what was chosen.
    afterClose.current = followUp ?? afterClose.current ?? backToDetail
    setOpen(null)
    writes.clearError()
  }

  return {
    mode: open === 'tools' ? tools.mode : open,
    tools,
    detailWord,
    draft,
    setDraft,
    busy,

    openDetail(word: StudyWord) {
      Keyboard.dismiss()
      setDetailWord(word)
      setOpen('detail')
    },
    closeDetail: () => setOpen((now) => (now === 'detail' ? null : now)),
    addFromDetail(word: StudyWord) {
      setDetailWord(word)
      show({ mode: 'add', word, returnMode: 'detail' })
    },
    openTools: (mode: 'word' | 'add', word: StudyWord) => show({ mode, word }),
    openHelp: () => show({ mode: 'progressHelp' }),
    openFilters(applied: WordFilter) {
      setDraft(applied)
      show({ mode: 'filters' })
    },

    /** Within the open sheet, about the same word. */
    goTo: (view: Omit<ToolsView, 'word'>) => setTools({ ...view, word: tools.word }),
    back() {
      const { returnMode, word } = tools
      if (returnMode !== 'word' && returnMode !== 'sources') close()
      else if (!busy) show({ mode: returnMode, word })
    },
    close,
    /** Closes it and leaves the errors of earlier writes standing. */
    hide: () => setOpen(null),
    onClosed() {
      const followUp = afterClose.current
      afterClose.current = undefined
      followUp?.()
    },
  }
}
