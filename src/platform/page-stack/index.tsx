import { StyleSheet } from 'react-native'
import { ScreenStack, ScreenStackItem } from 'react-native-screens'
import type { PageStack as PlatformPageStack } from './contract'

const NO_HEADER = { hidden: true }
const FULLY_ACTIVE = 2

export const PageStack: PlatformPageStack = ({ name, pages, onEvent, onDismiss }) => (
  <ScreenStack style={{ flex: 1 }}>
    {pages.map(({ key, presentation, preventDismiss, content }, index) => (
      <ScreenStackItem
        key={key}
        screenId={`${name}-${key}`}
        style={StyleSheet.absoluteFill}
        headerConfig={NO_HEADER}
        stackPresentation={presentation}
        activityState={FULLY_ACTIVE}
        gestureEnabled={!preventDismiss}
        preventNativeDismiss={preventDismiss}
        aria-hidden={index < pages.length - 1}
        onWillAppear={() => onEvent(key, 'will_appear')}
        onAppear={() => onEvent(key, 'appear')}
        onWillDisappear={() => onEvent(key, 'will_disappear')}
        onDisappear={() => onEvent(key, 'disappear')}
        onLayout={({ nativeEvent: { layout } }) =>
          onEvent(key, 'layout', { width: layout.width, height: layout.height })
        }
        onDismissed={() => onDismiss(key)}
      >
        {content}
      </ScreenStackItem>
    ))}
  </ScreenStack>
)
