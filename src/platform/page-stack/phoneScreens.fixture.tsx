import { act } from '@testing-library/react'
import {
  Children,
  useEffect,
  useEffectEvent,
  useRef,
  type ReactElement,
  type ReactNode,
} from 'react'
import type { ScreenStackItem as PhonePage } from 'react-native-screens'

type PageProps = Parameters<typeof PhonePage>[0]

/** Pages that are on their way, and report `appear` at its end. */
const coming = new Set<() => void>()

export const endTransitions = () =>
  act(() => {
    for (const report of coming) report()
    coming.clear()
  })

/** Android takes a hidden tab's pages off the window, and never ends their animations. */
export const leaveTabOnAndroid = () => coming.clear()

/**
 * Stands in for `react-native-screens`, whose stack is a bare view outside of phones. On an iPhone the
 * pages that aren't pushed are another pile over the pushed ones. Whoever closes the last of a pile
 * uncovers the other, which reports nothing.
 */
export function ScreenStack({ children }: { children: ReactNode }) {
  const pages = Children.toArray(children) as ReactElement<PageProps>[]
  const isSheet = (page: ReactElement<PageProps>, index: number) =>
    process.env.EXPO_OS === 'ios' && index > 0 && page.props.stackPresentation !== 'push'
  const pushed = pages.filter((page, index) => !isSheet(page, index))
  const sheets = pages.filter(isSheet)
  useAppearances(pushed.at(-1))
  useAppearances(sheets.at(-1))
  return [...pushed, ...sheets]
}

export const ScreenStackItem = ({ screenId, children }: PageProps) => (
  <div data-testid={screenId}>{children}</div>
)

function useAppearances(top: ReactElement<PageProps> | undefined): void {
  const key = top?.props.screenId
  const report = useEffectEvent(() => top?.props.onAppear?.(undefined as never))
  const isFirst = useRef(true)
  useEffect(() => {
    if (!isFirst.current && key) coming.add(() => report())
    isFirst.current = false
  }, [key])
}
