import { usePathname, useRouter } from 'expo-router'
import { useCallback, type ReactNode } from 'react'
import { LearningAppProvider } from '@/learning/app/LearningAppProvider'

/** Joins the learning state with the router, which what knows how to learn doesn't know. */
export function LearningApp({ children }: { children?: ReactNode }) {
  const router = useRouter()
  const returnToShell = useCallback(() => {
    if (router.canDismiss()) router.dismissAll()
  }, [router])
  return (
    <LearningAppProvider routePath={usePathname()} returnToShell={returnToShell}>
      {children}
    </LearningAppProvider>
  )
}
