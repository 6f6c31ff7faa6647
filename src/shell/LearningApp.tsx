import { usePathname, useRouter } from 'expo-router'
import { useCallback, type ReactNode } from 'react'
import { LearningAppProvider } from '@/learning/app/LearningAppProvider'

/** Joins the learning state with the router, which the learning layer may not import. */
export function LearningApp({ children }: { children?: ReactNode }) {
  const router = useRouter()
  const returnToShell = useCallback(() => {
    if (router.canDismiss()) router.dismissAll()
  }, [router])
  const routePath = usePathname()
  // A link may have opened another route with no main page below it: then that takes its place.
  const isElsewhere = routePath !== '/'
  const showShell = useCallback(() => {
    if (isElsewhere) router.dismissTo('/')
  }, [router, isElsewhere])
  return (
    <LearningAppProvider routePath={routePath} showShell={showShell} returnToShell={returnToShell}>
      {children}
    </LearningAppProvider>
  )
}
