import { inAppBrowser } from '@/platform/in-app-browser'
import type * as ClerkKit from './clerkKit'
import type { SignInKit } from './contract'
import type * as LocalKit from './localKit'
import type { LoginStore } from './localLogin'

/**
 * The kit that this application was built with. Required, not imported: the bundler leaves out the
 * branch that isn't taken, so the kit of a developer's own service is in no shipped application.
 */
export function builtInKit(localStore: LoginStore): SignInKit {
  if (process.env.EXPO_PUBLIC_SIGN_IN_SERVICE) {
    const { createLocalKit } = require('./localKit') as typeof LocalKit
    return createLocalKit({
      origin: process.env.EXPO_PUBLIC_SIGN_IN_SERVICE,
      store: localStore,
      browser: inAppBrowser,
    })
  } else {
    return (require('./clerkKit') as typeof ClerkKit).clerkKit
  }
}
