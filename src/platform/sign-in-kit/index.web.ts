import { keyValue } from '@/platform/key-value'
import { builtInKit } from './builtInKit'
import type { SignInKit } from './contract'

// Browsers have no secure store. The hosted service's kit looks after itself there.
export const signInKit: SignInKit = builtInKit(keyValue)
