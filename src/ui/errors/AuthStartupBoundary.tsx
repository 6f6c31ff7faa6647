import { useState } from 'react'
import type { ReactNode } from 'react'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { debugFail } from '@/lib/telemetry/debugLog'
import { reloadApp } from '@/platform/app-reload'
import { signInKit } from '@/platform/sign-in-kit'
import { ServiceErrorScreen } from './ServiceErrorScreen'

/** Without the sign-in service nobody knows who is there, so nothing of the application is shown. */
export function AuthStartupBoundary({ children }: { children?: ReactNode }) {
  const failed = signInKit.useFailedToStart()
  const [error] = useState(() => new LocalizedError('认证尚未就绪，请稍后重试。'))
  return failed ? <ServiceErrorScreen error={error} onRetry={reload} /> : children
}

function reload(): void {
  reloadApp().catch((error: unknown) => debugFail('auth', 'startup_reload_failed', { error }))
}
