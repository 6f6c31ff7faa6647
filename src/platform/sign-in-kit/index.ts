import { secureStore } from '@/platform/secure-store'
import { builtInKit } from './builtInKit'
import type { SignInKit } from './contract'

export const signInKit: SignInKit = builtInKit(secureStore)
