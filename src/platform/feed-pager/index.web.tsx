import { useLayoutEffect, useRef } from 'react'
import type { CSSProperties } from 'react'
import { View } from 'react-native'
import { hasPressedAway, leadBack } from '../focus/lostFocus'
import { listenToDrags } from './browser/listenToDrags'
import { listenToKeys } from './browser/listenToKeys'
import { listenToWheel } from './browser/listenToWheel'
import { SlidingTrack } from './browser/SlidingTrack'
import type { FeedPager, KeepTouch } from './contract'
import { Paging } from './Paging'

const FILL: CSSProperties = { position: 'absolute', width: '100%', height: '100%' }
// "clip", not "hidden": that could still be scrolled, by a control that gets the focus.
const FRAME: CSSProperties = {
  ...FILL,
  overflow: 'clip',
  touchAction: 'pinch-zoom',
  userSelect: 'none',
  WebkitUserSelect: 'none',
  WebkitTouchCallout: 'none',
}
const PAGE_IN_VIEW = ':scope > :not([inert], [data-footer])'
const TRACK: CSSProperties = { ...FILL, willChange: 'transform' }
/** No drag reaches it, so the browser needn't paint it with each frame of the page in view. */
const FAR_PAGE: CSSProperties = { ...FILL, contentVisibility: 'hidden' }

/** React places the pages on a track. The track is moved past it, so that no move draws anything. */
export const NativeFeedPager: FeedPager = (props) => {
  const { pageIds, renderedPageIds, selectedId, children, style, testID } = props
  const axis = props.axis === 'horizontal' ? 'x' : 'y'
  const selectedIndex = pageIds.indexOf(selectedId)
  const frame = useRef<HTMLDivElement>(null)
  const track = useRef<HTMLDivElement>(null)
  const paging = useRef<Paging>(null)
  const takesFocusAlong = useRef(false)

  useLayoutEffect(() => {
    const created = new Paging(new SlidingTrack(track.current!, axis))
    paging.current = created
    const listening = new AbortController()
    const input = {
      frame: frame.current!,
      axis,
      paging: created,
      signal: listening.signal,
    } as const
    listenToDrags(input)
    listenToWheel(input)
    listenToKeys(input, () => {
      takesFocusAlong.current ||= track.current!.contains(document.activeElement)
    })
    return () => {
      listening.abort()
      created.close()
    }
  }, [axis])
  useLayoutEffect(() => {
    paging.current?.update(props)
    if (paging.current?.isMoving) return
    // A button may have turned the page too, or opened the pager.
    if (!takesFocusAlong.current && !hasPressedAway()) return
    takesFocusAlong.current = false
    leadBack(undefined, track.current!.querySelector<HTMLElement>(PAGE_IN_VIEW)!)
  })

  return (
    <View testID={testID} style={style}>
      <div ref={frame} style={FRAME}>
        <div ref={track} style={TRACK}>
          {renderedPageIds.map((id, child) => {
            const index = pageIds.indexOf(id)
            const isFooter = index < 0
            const isAway = !isFooter && id !== selectedId
            const isFar = !isFooter && Math.abs(index - selectedIndex) > 1
            const offset = `${(isFooter ? pageIds.length : index) * 100}%`
            return (
              <div
                key={id}
                data-footer={isFooter || undefined}
                inert={isAway}
                aria-hidden={isAway || undefined}
                style={{ ...(isFar ? FAR_PAGE : FILL), [axis === 'x' ? 'left' : 'top']: offset }}
              >
                {children[child]}
              </div>
            )
          })}
        </div>
      </div>
    </View>
  )
}

/** Here the pager sees it by the control's "touch-action". */
export const keepTouch: KeepTouch = () => {}
