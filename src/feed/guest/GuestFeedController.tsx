import { ClipAwaitingCanvas } from '@/feed/pager/ClipAwaitingCanvas'
import { FeedFrame } from '@/feed/pager/FeedFrame'
import { LearningPager } from '@/feed/pager/LearningPager'
import { ServiceErrorScreen } from '@/ui/errors/ServiceErrorScreen'
import { GuestClipPage } from './GuestClipPage'
import { useGuestFeedView } from './useGuestFeedView'
import type { GuestFeedControllerProps } from './useGuestFeedView'

/** The home tab of somebody without an account: a few words to watch, and then the way to sign in. */
export function GuestFeedController(props: GuestFeedControllerProps) {
  const { visible, onSignIn, onVisualReady } = props
  const view = useGuestFeedView(props)
  if (view.status === 'failed')
    return <ServiceErrorScreen error={view.failure} onRetry={view.retry} />
  if (view.status === 'opening') {
    return (
      <FeedFrame>
        <ClipAwaitingCanvas active={visible} />
      </FeedFrame>
    )
  }

  const { pager, pages, state, moving, wait, feed, goToGuestPage } = view
  const renderPage = (id: string) => {
    const page = pages.get(id)
    if (!page) return null
    const { row, clip, prepared } = page
    const active = id === pager.selectedId
    const isSeen = visible && row.targetId === state.selectedId
    if (!clip && !row.error) return <ClipAwaitingCanvas active={isSeen} />
    if (!clip) {
      const retry = () => isSeen && goToGuestPage(row.targetId)
      return row.error && <ServiceErrorScreen error={row.error} onRetry={retry} />
    }
    return (
      <GuestClipPage
        {...{ id, clip, prepared, active, visible, wait, feed, onSignIn, onVisualReady }}
        token={state.token}
        targetId={row.targetId}
        writtenForm={row.writtenForm}
        reading={row.reading}
        // Only the selected page cares, and the others needn't be drawn again when a drag begins.
        moving={moving && active}
      />
    )
  }
  return <LearningPager {...pager} renderPage={renderPage} />
}
