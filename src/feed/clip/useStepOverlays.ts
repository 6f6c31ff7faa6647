import { useState } from 'react'

/** A request that a child answers once for each new value. */
export function useCounter(): [value: number, raise: () => void] {
  const [value, setValue] = useState(0)
  return [value, () => setValue((now) => now + 1)]
}

/** What can lie over a clip page, besides the card of a tapped word. */
export function useStepOverlays(clipId: string) {
  const [sheetOpen, setSheetOpen] = useState(false)
  const [assistantOpen, setAssistantOpen] = useState(false)
  const [targetOpen, setTargetOpen] = useState(false)
  const [expanded, setExpanded] = useState(false)
  const [editing, setEditing] = useState(false)
  const [moreRequest, requestMore] = useCounter()
  const [assistantRequest, requestAssistant] = useCounter()

  const [seenClipId, setSeenClipId] = useState(clipId)
  if (seenClipId !== clipId) {
    setSeenClipId(clipId)
    setExpanded(false)
    setEditing(false)
  }

  return {
    sheetOpen,
    setSheetOpen,
    assistantOpen,
    setAssistantOpen,
    targetOpen,
    setTargetOpen,
    expanded,
    setExpanded,
    editing,
    setEditing,
    moreRequest,
    assistantRequest,
    requestAssistant,
    /** Counts as open at once: the video pauses before the sheet has said so. */
    openSheet(): void {
      setSheetOpen(true)
      requestMore()
    },
  }
}
