import { useEffect, useRef, useState } from 'react'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { signInKit } from '@/platform/sign-in-kit'
import type { KitSession, ReverificationDemand } from '@/platform/sign-in-kit/contract'
import { authenticationErrorMessage } from './accountErrors'

/**
 * Lets calls wait while the learner proves by an e-mail code that they are still there. A call
 * whose demand ends without that fails; `takeFailureText` then says why the proof couldn't even
 * begin. Every proof begins and ends with an empty code.
 */
export function useReverification(session: KitSession | null, clearCode: () => void) {
  const [reverifying, setReverifying] = useState(false)
  const demand = useRef<ReverificationDemand | null>(null)
  const failure = useRef<string | null>(null)
  const closed = useRef(false)

  const end = (how: 'complete' | 'cancel') => {
    const ended = demand.current
    demand.current = null
    setReverifying(false)
    ended?.[how]()
  }

  const sendCode = async ({ level = 'first_factor' }: ReverificationDemand): Promise<void> => {
    const factors = (await session?.startVerification(level)) ?? []
    const factor = factors.find(({ strategy }) => strategy === 'email_code')
    if (!session || !factor?.emailAddressId) throw new LocalizedError('请重新登录后再试。')
    await session.sendVerificationCode(factor.emailAddressId)
  }

  const run = signInKit.useReverification((next) => {
    if (closed.current) return next.cancel()
    demand.current = next
    failure.current = null
    clearCode()
    sendCode(next).then(
      () => demand.current === next && setReverifying(true),
      (error) => {
        if (demand.current !== next) return
        failure.current = authenticationErrorMessage(error, '请重新登录后再试。')
        end('cancel')
      },
    )
  })

  // Without the page nobody can answer, and the call would wait for ever.
  useEffect(() => {
    closed.current = false
    return () => {
      closed.current = true
      demand.current?.cancel()
    }
  }, [])

  return {
    run,
    reverifying,
    cancel: () => end('cancel'),
    /** Fails unless the code is right. */
    async verify(code: string): Promise<void> {
      if (!session) return
      if ((await session.verifyCode(code)) !== 'complete') {
        throw new LocalizedError('验证码不正确，请重新输入。')
      }
      clearCode()
      end('complete')
    },
    takeFailureText(): string | null {
      const text = failure.current
      failure.current = null
      return text
    },
  }
}
