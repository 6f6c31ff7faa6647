import {
  createContext,
  useContext,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import type { ReactNode } from 'react'
import { browserApp } from '@/config/appEnvironment'
import { useVideoWait, VideoEntryWaitContext } from '@/learning/session/videoWait'
import { useSessionState } from '@/lib/session/sessionMemory'
import { InteractionScope } from '@/lib/work/workScheduler'
import { useHapticLifecycle, cancelHaptics } from '@/ui/haptics'
import { useLearningSetup } from './LearningSetup'
import { useRequiredContext } from './useRequiredContext'

/** The main pages, from left to right. */
export type LearningTab = 'path' | 'center' | 'home' | 'immersion' | 'account'

export type NavigationState = {
  activeTab: LearningTab
  /** Rises each time somebody asks to manage the wordbooks. */
  manageBooksNonce: number
}

export type NavigationActions = {
  setActiveTab: (tab: LearningTab) => void
  openStudyBooks: () => void
  /** The main pages are in front, or behind another screen. */
  setShellFocused: (focused: boolean) => void
  returnToShell: () => void
}

const ActionsContext = createContext<NavigationActions | null>(null)
const StateContext = createContext<NavigationState | null>(null)
// One for each page, so that a switch between two others doesn't draw it again.
const HomeVisibleContext = createContext(false)
const CenterActiveContext = createContext(false)
const AccountVisibleContext = createContext(false)

/** Where a signed-in learner is. Made anew for each account. */
export function NavigationProvider({
  routePath,
  children,
}: {
  routePath: string
  children?: ReactNode
}) {
  const { returnToShell, learning } = useLearningSetup()
  const [state, setState] = useSessionState<NavigationState>(
    `navigation:${learning?.scopeId}`,
    () => ({
      activeTab: browserApp ? 'path' : 'home',
      manageBooksNonce: 0,
    }),
  )
  const [shellFocused, setShellFocused] = useState(true)
  const { activeTab } = state
  const beginSwitch = useSwitchLease(activeTab)

  const visibleTab = shellFocused ? activeTab : null
  const videoWait = useVideoWait(visibleTab === 'home' && learning !== null, 'member')
  const canShowFeed = useRef(false)
  useLayoutEffect(() => {
    canShowFeed.current = shellFocused && learning !== null
  })

  const requested = useRef(activeTab)
  const actions = useMemo<NavigationActions>(() => {
    const setActiveTab = (tab: LearningTab) => {
      if (requested.current === tab) return
      // The learner waits from the touch on, and not only once the page is there.
      if (tab === 'home' && canShowFeed.current) videoWait.start('entry')
      requested.current = tab
      beginSwitch()
      setState((before) => ({ ...before, activeTab: tab }))
    }
    return {
      setActiveTab,
      openStudyBooks() {
        setActiveTab('center')
        setState((before) => ({ ...before, manageBooksNonce: before.manageBooksNonce + 1 }))
      },
      setShellFocused,
      returnToShell,
    }
  }, [beginSwitch, returnToShell, setState, videoWait])

  useHapticLifecycle(routePath)
  useEffect(() => cancelHaptics, [activeTab, shellFocused])

  return (
    <ActionsContext value={actions}>
      <StateContext value={state}>
        <HomeVisibleContext value={visibleTab === 'home'}>
          <CenterActiveContext value={visibleTab === 'center'}>
            <AccountVisibleContext value={visibleTab === 'account'}>
              <VideoEntryWaitContext value={videoWait}>{children}</VideoEntryWaitContext>
            </AccountVisibleContext>
          </CenterActiveContext>
        </HomeVisibleContext>
      </StateContext>
    </ActionsContext>
  )
}

export const useNavigationActions = (): NavigationActions => useRequiredContext(ActionsContext)
export const useLearningNavigation = (): NavigationState => useRequiredContext(StateContext)
export const useHomeVisible = (): boolean => useContext(HomeVisibleContext)
export const useCenterActive = (): boolean => useContext(CenterActiveContext)
export const useAccountVisible = (): boolean => useContext(AccountVisibleContext)

/** Background work waits from the touch of a tab until the frame after its page is there. */
function useSwitchLease(activeTab: LearningTab): () => void {
  const [scope] = useState(() => new InteractionScope())
  useLayoutEffect(() => {
    const frame = requestAnimationFrame(() => scope.end('main-tab', 'react_commit'))
    return () => cancelAnimationFrame(frame)
  }, [scope, activeTab])
  useEffect(() => () => scope.dispose(), [scope])
  return useMemo(() => () => void scope.begin('main-tab'), [scope])
}
