import { useLayoutEffect, useRef, useState } from 'react'
import { View } from 'react-native'
import type { TabHost as PlatformTabHost, TabHostState } from './contract'

// The navigation kit has no tab host for browsers. This one keeps to the protocol of the phones'.
export const TabHost: PlatformTabHost = ({ screens, request, onReport }) => {
  const { selectedScreenKey, baseProvenance } = request
  const [state, setState] = useState<TabHostState>({ selectedScreenKey, provenance: 0 })
  const latest = useRef(onReport)
  latest.current = onReport

  useLayoutEffect(() => {
    // A request for the page that is in view is refused, and the state told all the same.
    const next =
      selectedScreenKey === state.selectedScreenKey
        ? state
        : { selectedScreenKey, provenance: state.provenance + 1 }
    setState(next)
    latest.current(next)
  }, [selectedScreenKey, baseProvenance])

  return (
    <View style={{ flex: 1 }}>
      {screens.map(({ key, content }) => (
        <View
          key={key}
          testID={`tab-page-${key}`}
          style={{ flex: 1, display: key === state.selectedScreenKey ? 'flex' : 'none' }}
        >
          {content}
        </View>
      ))}
    </View>
  )
}
