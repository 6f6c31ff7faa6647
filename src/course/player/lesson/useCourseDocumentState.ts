import {
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import { coursePlayerUrl } from '@/course/content/courseUrl'
import { errorText } from '@/lib/errors/errorText'
import { crypto } from '@/platform/crypto'
import type { WebViewHandle } from '@/platform/web-view/contract'
import { useAppActive } from '@/ui/useAppActive'
import { CoursePageChannel } from '../host/CoursePageChannel'
import { TicketKeeper, type StopReason } from '../host/TicketKeeper'
import type { CourseDocumentViewProps } from './CourseDocumentView'
import { CourseReports } from './CourseReports'
import { useFeedbackSounds } from './useFeedbackSounds'

export type CourseDocumentState = ReturnType<typeof useCourseDocumentState>

const INITIALIZATION_TIMEOUT_MS = 30_000

/** One opening of a lesson, from its ticket to its first card. Once it has stopped, it stays so. */
export function useCourseDocumentState(props: CourseDocumentViewProps) {
  const { lesson, player, document, visible, overlayOpen, entryBlocked = false } = props
  const [{ ownerId, attachView, inject, channel, tickets, reports }] = useState(() =>
    createOpening(props),
  )

  const pageUrl = useMemo(() => {
    try {
      return coursePlayerUrl(player)
    } catch (error) {
      reports.log('invalid_player_url', { reason: errorText(error) })
      return undefined
    }
  }, [player, reports])
  const [failed, setFailed] = useState(false)
  const admission = useSyncExternalStore(tickets.subscribe, tickets.getSnapshot)
  const stopReason: StopReason | null = failed || !pageUrl ? 'failure' : admission.stopReason
  const stopped = stopReason !== null
  const source = stopped ? null : admission.source
  useEffect(() => {
    if (pageUrl && !failed) return tickets.start({ lessonId: lesson.id, pageUrl, document, inject })
  }, [tickets, lesson.id, pageUrl, document, inject, failed])

  const foreground = useAppActive()
  const inFront = visible && !overlayOpen && !stopped
  const sounds = useFeedbackSounds(ownerId, { lessonId: lesson.id, wanted: inFront })
  const [rendered, setRendered] = useState(false)
  const ready = source !== null && rendered && sounds.status !== 'preparing'
  const onScreen = inFront && !entryBlocked
  const active = onScreen && foreground
  /** What the page is told: its first answer must find the sounds there. */
  const pageActive = active && sounds.status === 'prepared'

  useEffect(() => {
    channel.send({ type: 'activity', session: channel.session, active: pageActive })
  }, [channel, pageActive, onScreen, foreground])

  useEffect(() => {
    if (!source || ready || !foreground) return
    const timer = setTimeout(() => {
      reports.log('initialization_timeout')
      setFailed(true)
    }, INITIALIZATION_TIMEOUT_MS)
    return () => clearTimeout(timer)
  }, [source, ready, foreground, rendered, sounds.status, reports])

  useOnce(ready && pageActive, () => sounds.player.play('opening'))
  useOnce(stopReason === 'failure' && visible, props.onFailure)
  useEntryResults(props, { stopped, ready, interactive: ready && onScreen })

  return {
    ownerId,
    attachView,
    channel,
    tickets,
    reports,
    sounds: sounds.player,
    pageUrl,
    source,
    stopped,
    ready,
    foreground,
    onScreen,
    active,
    pageActive,
    setRendered,
    fail: () => setFailed(true),
  }
}

function createOpening({ lesson, player: { buildId }, attemptId }: CourseDocumentViewProps) {
  let view: WebViewHandle | null = null
  const inject = (script: string) => view?.inject(script)
  const ownerId = crypto.randomUuid()
  return {
    ownerId,
    inject,
    attachView: (handle: WebViewHandle | null) => void (view = handle),
    channel: new CoursePageChannel(lesson, ownerId, inject),
    tickets: new TicketKeeper(),
    reports: new CourseReports({ lesson, buildId, attemptId }),
  }
}

function useEntryResults(
  { onEntryResult, onInteractive }: CourseDocumentViewProps,
  { stopped, ready, interactive }: { stopped: boolean; ready: boolean; interactive: boolean },
): void {
  const tell = useEffectEvent(() => {
    if (stopped || ready) onEntryResult?.(ready)
    if (interactive) onInteractive?.()
  })
  // Before the paint, so that a loader never shows over a page that is ready.
  useLayoutEffect(() => tell(), [stopped, ready, interactive])
}

/** Runs the step the first time that the condition holds. */
function useOnce(holds: boolean, step: () => void): void {
  const done = useRef(false)
  const run = useEffectEvent(step)
  useEffect(() => {
    if (!holds || done.current) return
    done.current = true
    run()
  }, [holds])
}
