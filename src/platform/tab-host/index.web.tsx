import { useEffectEvent, useLayoutEffect, useState } from 'react'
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
