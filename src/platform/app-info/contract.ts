/** What is known of the installed application. It never changes while the script runs. */
export type AppInfo = Readonly<{
  applicationId: string | null
  nativeVersion: string | null
  nativeBuild: string | number | null
  /** The manifest packed into the native build: JSON text or a record. */
  embeddedManifest: unknown
  config: Readonly<{ version?: string; extra?: Readonly<Record<string, unknown>> }>
}>
