import { useFocusEffect, useRouter } from 'expo-router'
import { useCallback } from 'react'
import { inAppBrowser } from '@/platform/in-app-browser'

/** Where pages of Google and Apple lead back to. It draws nothing. */
export function SsoCallback() {
  const router = useRouter()
  useFocusEffect(
    useCallback(() => {
      // Otherwise this is a window of its own, which closes by itself.
      if (!inAppBrowser.completeAuthSession()) router.dismissTo('/')
    }, [router]),
  )
  return null
}
