import { appEnvironment } from '@/config/appEnvironment'
import { keyValue } from '@/platform/key-value'
import { secureStore } from '@/platform/secure-store'

const { storageNamespace, clerkPublishableKey } = appEnvironment
const MARKER = `${storageNamespace}:installation`
const USER_DATA_PREFIX = `${storageNamespace}:user-data-v2`

// The sign-in kit's own names. Its versions end them with a part of the key, or with all of it.
const CLIENT_TOKEN = '__clerk_client_jwt'
const CACHED_RESOURCES = ['__clerk_cache_client', '__clerk_cache_session_jwt']
const KEY_ENDINGS = [clerkPublishableKey.slice(-5), clerkPublishableKey.replaceAll('=', '')]

const AS_THE_KIT_KEEPS_IT = { afterFirstUnlock: true }

/**
 * Secure items can outlive the application. Whoever installs it anew starts signed out, and doesn't
 * find the session of whoever used the device before.
 */
export async function reconcileInstallation(): Promise<void> {
  if (await keyValue.getItem(MARKER)) return
  const keys = await keyValue.getAllKeys()
  if (!keys.some((key) => key.startsWith(USER_DATA_PREFIX))) await removeSavedSignIn()
  // Written last: what was interrupted begins again at the next start.
  await keyValue.setItem(MARKER, '1')
}

async function removeSavedSignIn(): Promise<void> {
  await remove(CLIENT_TOKEN)
  for (const resource of CACHED_RESOURCES) {
    for (const ending of KEY_ENDINGS) await removeCachedResource(`${resource}_${ending}`)
  }
}

async function removeCachedResource(name: string): Promise<void> {
  for (const slot of [`${name}-A`, `${name}-B`]) {
    const metadata = await secureStore.getItem(`${slot}-metadata`, AS_THE_KIT_KEEPS_IT)
    const chunks = chunkCount(metadata)
    for (let chunk = 0; chunk < chunks; chunk += 1) await remove(`${slot}-chunk-${chunk}`)
    await remove(`${slot}-metadata`)
    await remove(`${slot}-complete`)
  }
  await remove(`${name}-latest`)
}

function chunkCount(metadata: string | null): number {
  if (metadata === null) return 0
  const described = JSON.parse(metadata) as { totalChunks?: unknown } | null
  const count = Math.trunc(Number(described?.totalChunks))
  return count > 0 && Number.isFinite(count) ? count : 0
}

const remove = (key: string): Promise<void> => secureStore.removeItem(key, AS_THE_KIT_KEEPS_IT)
