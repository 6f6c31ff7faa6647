import { useEffectEvent, useLayoutEffect, useState, type CSSProperties } from 'react'
import { View } from 'react-native'
import type { TabHost as PlatformTabHost, TabHostState } from './contract'

// The navigation kit has no tab host for browsers. This one keeps to the protocol of the phones'.
export const TabHost: PlatformTabHost = ({ screens, request, onReport }) => {
  const { selectedScreenKey } = request
  const [state, setState] = useState<TabHostState>({ selectedScreenKey, provenance: 0 })
  if (state.selectedScreenKey !== selectedScreenKey) {
    setState({ selectedScreenKey, provenance: state.provenance + 1 })
  }
  const report = useEffectEvent(onReport)
  useLayoutEffect(() => report(state), [state])

  return (
    <View style={{ flex: 1 }}>
      {screens.map(({ key, content }) => (
        <div
          key={key}
          data-testid={`tab-page-${key}`}
          style={key === state.selectedScreenKey ? PAGE : HIDDEN_PAGE}
        >
          {content}
        </div>
      ))}
    </View>
  )
}

const PAGE: CSSProperties = {
  position: 'absolute',
  inset: 0,
  display: 'flex',
  flexDirection: 'column',
}
// Not `display: none`: all in it would lose its size, and be measured and drawn again at each switch.
const HIDDEN_PAGE: CSSProperties = { ...PAGE, visibility: 'hidden', contentVisibility: 'hidden' }
