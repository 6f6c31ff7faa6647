import { useFocusEffect, useRouter } from 'expo-router'
import { useCallback, type ComponentType } from 'react'
import { useReadyLearningApp, type ReadyLearningApp } from '@/learning/app/LearningSetup'

export type LearnerRouteProps = ReadyLearningApp & {
  router: ReturnType<typeof useRouter>
  back: () => void
}

/** A page for somebody who is signed in and has a place to learn. Everybody else is led to the start. */
export function learnerRoute(Page: ComponentType<LearnerRouteProps>) {
  return function LearnerRoute() {
    const ready = useReadyLearningApp()
    const router = useRouter()
    const back = useBack()
    return ready ? <Page {...ready} router={router} back={back} /> : <LearningRouteBoundary />
  }
}

/** Leads back to the start, which opens the clip once there is somebody to learn. */
export function LearningRouteBoundary({ clipId }: { clipId?: string }) {
  const router = useRouter()
  useFocusEffect(
    useCallback(
      () => router.dismissTo(clipId ? { pathname: '/', params: { clip: clipId } } : '/'),
      [router, clipId],
    ),
  )
  return null
}

/** A page that was opened by a link has nothing to go back to, so Back leads to the start page. */
export function useBack(): () => void {
  const router = useRouter()
  // `canGoBack` says no while the pages are being drawn for the first time, or after a lost connection.
  return () => (router.canDismiss() ? router.back() : router.replace('/'))
}
