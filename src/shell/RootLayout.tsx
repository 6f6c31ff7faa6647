import { Navigator, router, Stack, useIsFocused, usePathname, useSegments } from 'expo-router'
import { HeroUINativeProvider } from 'heroui-native/provider'
import { useEffect, useState, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { AccountStateProvider } from '@/account/AccountStateProvider'
import { AuthProvider, useAuth } from '@/account/AuthProvider'
import { UnifiedAssistantProvider } from '@/assistant/UnifiedAssistantProvider'
import { appEnvironment, browserApp } from '@/config/appEnvironment'
import { requestCourseReleaseAhead } from '@/course/content/courseReleaseQuery'
import { CourseOverlayController } from '@/course/player/overlays/CourseOverlayController'
import { accountDictionary } from '@/dictionary/store/accountDatabase'
import { clearClipVersionSync } from '@/learning/content/observeClipVersions'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { extendReplica } from '@/lib/replica/replicaExtensions'
import { AppLanguageBoundary } from '@/lib/session/projectionBoundaries'
import { wrapMonitoringRoot } from '@/lib/reporting/monitoringRoot'
import { InteractionScope } from '@/lib/work/workScheduler'
import { earlyStorage } from '@/platform/early-storage'
import { focus } from '@/platform/focus'
import { keyPresses } from '@/platform/key-presses'
import { signInKit } from '@/platform/sign-in-kit'
import { keepToColumn } from '@/platform/window-column'
import { ReminderLifecycleController } from '@/settings/reminders/ReminderLifecycleController'
import { AppErrorBoundary } from '@/ui/errors/AppErrorBoundary'
import { AuthStartupBoundary } from '@/ui/errors/AuthStartupBoundary'
import { FailureDialogHost } from '@/ui/failure-dialog/FailureDialogHost'
import { BelowPortal } from '@/ui/PortalWindow'
import { AppSafeArea } from '@/ui/startup/AppSafeArea'
import { releaseStartup } from '@/ui/startup/startup'
import { StartupContent } from '@/ui/startup/StartupContent'
import { StandInContext } from '@/ui/startup/StartupSurface'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { useStatusToastConfiguration } from '@/ui/toasts/statusToasts'
import { useGoesOnHere } from '@/ui/useGoesOnHere'
import { usePageLanguage } from '@/ui/usePageLanguage'
import { StartupUpdateBoundary } from '@/updates/StartupUpdateBoundary'
import { BackupFeedbackController } from './BackupFeedbackController'
import { LearningPathController, OnboardingController } from './lazy/lazyScreens'
import { startScreenPreload } from './lazy/startScreenPreload'
import { LearningApp } from './LearningApp'
import { NativeUpdatePromptController } from './NativeUpdatePromptController'
import { NetworkFeedbackController } from './NetworkFeedbackController'
import { ProductAnalyticsObserver } from './ProductAnalyticsObserver'
import { rootObservers } from './rootObservers'
import { useAppPreparation } from './useAppPreparation'
import { useIsOnlyRoot } from './useIsOnlyRoot'

// Before anybody can sign in: an account's file is opened together with the dictionary.
extendReplica({ ...accountDictionary, clearClipVersionSync })

keepToColumn()

// A browser takes a second to open it, so that begins before anything is drawn. Whoever reads a
// setting hears of a failure.
getDeviceDatabase().catch(() => {})
// A newcomer needs these next, and may have a slow line.
if (earlyStorage.firstVisit) {
  requestCourseReleaseAhead()
  void OnboardingController.preload()
}

export const RootLayout = wrapMonitoringRoot(function RootLayout() {
  // Dynamic segments come as they are written in the route's name, so no id is ever reported.
  const route = useSegments().join('/') || 'home'
  if (!useIsOnlyRoot()) return null
  return (
    <AppSafeArea>
      <ProductAnalyticsObserver route={route} />
      <AppLayout />
    </AppSafeArea>
  )
})

function AppLayout() {
  usePageLanguage()
  useEffect(() => startScreenPreload(), [])
  useEffect(() => keyPresses.start(), [])
  const ready = useAppPreparation()
  return (
    <StandInContext value={KEPT_ROUTES}>
      <StartupUpdateBoundary>
        {ready && (
          <AppProviders>
            <NetworkFeedbackController />
            <BackupFeedbackController />
            <ReminderLifecycleController />
            <AppStack />
            <CourseOverlays />
            <NativeUpdatePromptController />
            <FailureDialogHost />
          </AppProviders>
        )}
      </StartupUpdateBoundary>
    </StandInContext>
  )
}

// The router forgets where the learner was as soon as there is no navigator. This one draws nothing.
const KEPT_ROUTES = <Navigator />

/** The order matters: a failure below an error boundary leaves what stands above it in place. */
function AppProviders({ children }: { children: ReactNode }) {
  const { SignInKitProvider } = signInKit
  return (
    <SignInKitProvider publishableKey={appEnvironment.clerkPublishableKey}>
      <GestureHandlerRootView style={StyleSheet.absoluteFill}>
        <AppErrorBoundary onErrorLayout={releaseStartup}>
          <AuthStartupBoundary>
            <AuthProvider>
              <AccountStateProvider observers={rootObservers}>
                <PathPreload />
                <AppErrorBoundary onErrorLayout={releaseStartup}>
                  <AppLanguageBoundary>
                    <LearningApp>
                      <UnifiedAssistantProvider showAssistant={showAssistant}>
                        <KitProvider>{children}</KitProvider>
                      </UnifiedAssistantProvider>
                    </LearningApp>
                  </AppLanguageBoundary>
                </AppErrorBoundary>
              </AccountStateProvider>
            </AuthProvider>
          </AuthStartupBoundary>
        </AppErrorBoundary>
      </GestureHandlerRootView>
    </SignInKitProvider>
  )
}

/** A browser opens on the path, whose script can come while the account's file is being opened. */
function PathPreload() {
  const signedIn = useAuth().session !== null
  useEffect(() => {
    if (browserApp && signedIn) void LearningPathController.preload()
  }, [signedIn])
  return null
}

const showAssistant = () => router.navigate('/assistant')

function KitProvider({ children }: { children: ReactNode }) {
  const toast = useStatusToastConfiguration()
  return (
    <HeroUINativeProvider config={{ toast }}>
      <BelowPortal>{children}</BelowPortal>
    </HeroUINativeProvider>
  )
}

function CourseOverlays() {
  return <CourseOverlayController routePath={usePathname()} />
}

function AppStack() {
  const canvas = useThemeColor('canvas')
  const interactions = useStackInteractions()
  return (
    <Stack
      // The root screen knows itself when it is finished. Whoever opens the application on another
      // one, by a link or by loading its page again, must not stay behind the start-up picture.
      screenLayout={({ children, route }) => (
        <StackScreen>
          {route.name === 'index' ? children : <StartupContent>{children}</StartupContent>}
        </StackScreen>
      )}
      screenListeners={({ route }) => ({
        transitionStart: () => void interactions.begin(`stack:${route.key}`),
        transitionEnd: () => interactions.end(`stack:${route.key}`),
      })}
      screenOptions={{
        contentStyle: { backgroundColor: canvas },
        headerShown: false,
        gestureEnabled: true,
      }}
    >
      <Stack.Screen name="lesson" options={{ gestureEnabled: false }} />
    </Stack>
  )
}

/** Leads the keyboard into a new screen, and back to where it was when that has been closed. */
function StackScreen({ children }: { children: ReactNode }) {
  const inFront = useIsFocused()
  const screen = useGoesOnHere()
  useEffect(() => (inFront ? undefined : focus.noteOpening()), [inFront])
  return (
    <View ref={screen} className="flex-1">
      {children}
    </View>
  )
}

/** Background work waits while one screen slides over another. */
function useStackInteractions(): InteractionScope {
  const [scope] = useState(() => new InteractionScope())
  useEffect(() => () => scope.dispose(), [scope])
  return scope
}
