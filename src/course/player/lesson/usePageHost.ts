import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { isCourseFeedbackCue } from '@/course/model/courseHost'
import { useUnfinished } from '@/lib/session/sessionMemory'
import { useSpeechPlayer } from '@/media/speech/useSpeechPlayer'
import type { WebViewEvents } from '@/platform/web-view/contract'
import { useHapticScope } from '@/ui/haptics'
import type { PageListener } from '../host/CoursePageChannel'
import { CourseSpeech } from '../host/CourseSpeech'
import { executeHostRequest } from '../host/executeHostRequest'
import { lessonReviewItems } from '../review/lessonReviewItems'
import type { CourseDocumentViewProps } from './CourseDocumentView'
import type { CourseDocumentState } from './useCourseDocumentState'
import { nativeCourseVideoAvailable, useCourseVideo } from './useCourseVideo'
import { offersCompletionVideo, usePageEnvironment } from './usePageEnvironment'
import { usePreloads } from './usePreloads'

/** Serves the lesson page: what happens at each of its messages, and at each event of its view. */
export function usePageHost(props: CourseDocumentViewProps, state: CourseDocumentState) {
  const { lesson, spaceId, attemptId, visible, overlayOpen, onPractice, onWebViewEvent } = props
  const { channel, tickets, reports, sounds, source, active, pageActive, setRendered, fail } = state
  const surroundings = usePageEnvironment()
  const { speech, execute } = useHostRequests(props, state)
  // An iPhone's private web view keeps nothing for a page that is loaded again.
  const [run, setRun] = useUnfinished<unknown>(`lesson-run:${attemptId}`, () => null)
  const shown = source !== null && visible && state.foreground
  const preloads = usePreloads({ lesson, spaceId, tickets, shown, active, overlayOpen })
  const { video, selection } = useCourseVideo({
    lesson,
    prepare: tickets.resolveSource,
    send: (id, event) =>
      channel.send({ type: 'course-video-event', session: channel.session, id, event }),
  })

  function forgetPage(): void {
    speech.stop()
    video.clear()
    setRendered(false)
  }
  const failAfter =
    <Details>(report: (details: Details) => void) =>
    (details: Details) => {
      report(details)
      fail()
    }

  const listener: PageListener = {
    onReady() {
      reports.log('initializing')
      forgetPage()
      preloads.abortSpeech()
      sounds.stop()
      const productGrading = attemptId ? true : undefined
      return {
        ...surroundings(),
        lesson,
        attemptId,
        run,
        productGrading,
        // A review of the kana teaches nothing new, and its practice would be over at once.
        canPractice: onPractice !== undefined && lessonReviewItems(lesson).length > 0,
        active: pageActive,
      }
    },
    onRendered({ card, ...rendered }) {
      reports.log('rendered')
      if (card && active) reports.playerReady(rendered)
      if (card) {
        onWebViewEvent?.('first-card')
        props.onCardShown?.(card.id)
      }
      preloads.from(card)
      if (speech.key && !(card && speech.key.startsWith(`${card.id}/`))) speech.stop()
      setRendered(true)
    },
    onGrade(grade) {
      if (active) reports.graded(grade)
    },
    onVideo({ clear, control }) {
      if (!nativeCourseVideoAvailable) return
      const context =
        source && offersCompletionVideo() ? { uri: source.uri, ticket: tickets.ticket } : undefined
      if (typeof clear === 'string') video.clear(clear)
      else video.update(control, context)
    },
    onFeedback(cue) {
      if (cue === 'stop') sounds.stop()
      else if (pageActive && isCourseFeedbackCue(cue)) sounds.play(cue)
    },
    onRun(latest) {
      // Without an attempt, the next opening of a lesson would go on with this run.
      if (attemptId) setRun(latest)
    },
    onDocumentFailure: failAfter((failure) => reports.documentFailure(failure)),
    onViolation: fail,
    execute,
  }

  const events: WebViewEvents = {
    onMessage: (text) => channel.receive(text, listener),
    onLoadStart() {
      reports.log('loading')
      onWebViewEvent?.('load')
      forgetPage()
    },
    onLoadError: failAfter((error) => reports.loadError(error)),
    onHttpError({ url, statusCode }) {
      if (url !== state.pageUrl) return // a lesson goes on without one of its pictures
      reports.httpError(statusCode)
      fail()
    },
    onProcessTerminated: failAfter<void>(() => reports.processTerminated()),
    onRenderProcessGone: failAfter(({ didCrash }) => reports.renderProcessGone(didCrash)),
  }
  return { events, selection, reportVideo: video.report }
}

function useHostRequests(
  props: CourseDocumentViewProps,
  { ownerId, tickets, onScreen, active }: CourseDocumentState,
) {
  const client = useQueryClient()
  const haptics = useHapticScope(onScreen, ownerId)
  const player = useSpeechPlayer()
  const [speech] = useState(() => new CourseSpeech(player))

  // A request outlasts the render in which it came.
  const isActive = useRef(false)
  useLayoutEffect(() => {
    if (!active) return
    isActive.current = true
    return () => {
      isActive.current = false
      speech.stop()
    }
  }, [active, speech])
  const lifetime = useRef(new AbortController())
  useEffect(() => {
    const view = (lifetime.current = new AbortController())
    return () => view.abort()
  }, [])

  const execute: PageListener['execute'] = (request) =>
    executeHostRequest(request, {
      ...props,
      ownerId,
      client,
      tickets,
      speech,
      haptics,
      signal: lifetime.current.signal,
      isActive: () => isActive.current,
    })
  return { speech, execute }
}
