import { useFocusEffect, useRouter } from 'expo-router'
import { useCallback } from 'react'
import { AccountManagementController } from '@/account/AccountManagementController'
import { useReadyLearningApp } from '@/learning/LearningAppProvider'
import { inAppBrowser } from '@/platform/in-app-browser'

/** Where pages of Google and Apple lead back to. It draws nothing. */
export function SsoCallback() {
  useDismissTo('/', () => !inAppBrowser.completeAuthSession())
  return null
}

export function AccountManagementRoute() {
  const router = useRouter()
  const ready = useReadyLearningApp()
  if (!ready) return <LearningRouteBoundary />
  return (
    <AccountManagementController
      onBack={() => (router.canGoBack() ? router.back() : router.replace('/'))}
      onSignOut={() => void ready.app.handleSignOut()}
    />
  )
}

/** Stands in for a page of the signed-in learner while there is none, and leads to the start. */
function LearningRouteBoundary() {
  useDismissTo('/')
  return null
}

function useDismissTo(path: '/', isWanted: () => boolean = () => true): void {
  const router = useRouter()
  useFocusEffect(
    useCallback(() => {
      if (isWanted()) router.dismissTo(path)
    }, [router]),
  )
}
