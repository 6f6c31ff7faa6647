import * as client from 'expo-updates'
import { packagedFiles } from '@/platform/packaged-files'
import type { UpdateManifest, Updates, UpdateState } from './contract'

let state: UpdateState | undefined
let described: client.UpdatesNativeStateMachineContext | undefined

export const updates: Updates = {
  enabled: client.isEnabled,
  channel: client.channel,
  runtimeVersion: client.runtimeVersion,
  isEmbeddedLaunch: client.isEmbeddedLaunch,
  isEmergencyLaunch: client.isEmergencyLaunch,
  updateId: client.updateId,
  manifest: client.manifest as UpdateManifest,
  check: async () => (await client.checkForUpdateAsync()).manifest as UpdateManifest | undefined,
  fetch: async () => (await client.fetchUpdateAsync()).manifest as UpdateManifest | undefined,
  async reload(screen) {
    // Android draws only a picture that is a file, and white in place of any other.
    const file = await packagedFiles.localUri(screen.image).catch(() => undefined)
    const reloadScreenOptions = { ...screen, image: file ?? screen.image }
    await client.reloadAsync({ reloadScreenOptions })
  },
  getState() {
    const context = client.latestContext
    if (!state || described !== context) {
      described = context
      state = Object.freeze({
        available: context.latestManifest as UpdateManifest | undefined,
        downloaded: context.downloadedManifest as UpdateManifest | undefined,
        isPending: context.isUpdatePending,
        downloadProgress: context.downloadProgress,
      })
    }
    return state
  },
  subscribe(listener) {
    const subscription = client.addUpdatesStateChangeListener(() => listener())
    return () => subscription.remove()
  },
}
