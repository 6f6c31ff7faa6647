import { StyleSheet } from 'react-native'
import { ScreenStack, ScreenStackItem, type ScreenProps } from 'react-native-screens'
import type { PageStack as PlatformPageStack, StackPage } from './contract'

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
        {...nativePresentation(presentation)}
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

/**
 * An iPhone would show a modal page as a sheet over the whole stack: also over a page that is pushed from
 * it, and the page below wouldn't report `appear` when it is closed.
 */
function nativePresentation(
  presentation: StackPage['presentation'],
): Pick<ScreenProps, 'stackPresentation' | 'stackAnimation' | 'fullScreenSwipeEnabled'> {
  const isSheet = process.env.EXPO_OS === 'ios' && presentation === 'modal'
  return isSheet
    ? {
        stackPresentation: 'push',
        stackAnimation: 'slide_from_bottom',
        fullScreenSwipeEnabled: false, // or iOS 26 closes it, and loses what was ticked, by a swipe anywhere
      }
    : { stackPresentation: presentation }
}
