/** The description of a bundle. Whatever is read from it comes from outside and has to be checked. */
export type UpdateManifest = Readonly<Record<string, unknown>>

export type UpdateState = Readonly<{
  /** An update that the server offers. */
  available: UpdateManifest | undefined
  /** A downloaded update that runs at the next launch. */
  downloaded: UpdateManifest | undefined
  isPending: boolean
  /** From 0 to 1. */
  downloadProgress: number
}>

/** Shown by the system while the script is replaced. */
export type ReloadScreen = {
  /** Packaged with the application. */
  image: number
  imageResizeMode?: 'contain' | 'cover' | 'center' | 'stretch'
  imageFullScreen?: boolean
  fade?: boolean
  spinner?: { enabled?: boolean }
}

/** Replaces the application's script over the air, without a new installation. */
export type Updates = {
  readonly enabled: boolean
  readonly channel: string | null
  readonly runtimeVersion: string | null
  /** The running script is the one of the native build. */
  readonly isEmbeddedLaunch: boolean
  /** A downloaded script failed to start, and the embedded one took its place. */
  readonly isEmergencyLaunch: boolean
  readonly updateId: string | null
  readonly manifest: UpdateManifest | null
  /** The update that the server offers, if any. */
  check(): Promise<UpdateManifest | undefined>
  /** Downloads the offered update. */
  fetch(): Promise<UpdateManifest | undefined>
  /** Starts the newest downloaded script. On success nothing of this one goes on. */
  reload(screen: ReloadScreen): Promise<void>
  /** The same object until something changes. */
  getState(): UpdateState
  subscribe(listener: () => void): () => void
}
