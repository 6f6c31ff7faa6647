import { createContext, memo, use, useDeferredValue } from 'react'
import { FeedTaskCapsule, type FeedTaskCapsuleProps } from '@/feed/cards/FeedTaskCapsule'

/**
 * Every page holds the capsule, and a new element would draw them all again. So the elements are
 * made once, and the figures reach them past the pages.
 */
export const HeaderCapsuleContext = createContext<FeedTaskCapsuleProps>({ activeMode: 'learn' })

export const HEADER_CAPSULE = <HeaderCapsule active />

const CAPSULE_OUT_OF_VIEW = <HeaderCapsule active={false} />

/** Out of view, it catches up when there is time, and celebrates nothing. */
export const headerCapsuleOf = ({ active }: { active: boolean }) =>
  active ? HEADER_CAPSULE : CAPSULE_OUT_OF_VIEW

const Capsule = memo(FeedTaskCapsule)

function HeaderCapsule({ active }: { active: boolean }) {
  const latest = use(HeaderCapsuleContext)
  const later = useDeferredValue(latest)
  return <Capsule {...(active ? latest : later)} animate={active} />
}
