import type { WebBrowserAuthSessionResult } from 'expo-web-browser'
import type { AuthSessionResult } from './contract'

export function authSessionResult(result: WebBrowserAuthSessionResult): AuthSessionResult {
  if (result.type === 'success' && 'url' in result) return { type: 'success', url: result.url }
  return { type: result.type === 'cancel' ? 'cancel' : 'dismiss' }
}
