import { appEnvironment } from '@/config/appEnvironment'

/** Whether a URL belongs to the app API. A host that only begins like ours is somebody else's. */
export function isAppApiUrl(url: string): boolean {
  const { apiBaseUrl } = appEnvironment
  return url === apiBaseUrl || url.startsWith(`${apiBaseUrl}/`)
}
