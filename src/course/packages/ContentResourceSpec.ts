import type { ContentDescriptor } from '@/course/model/contentDescriptor'
import type { ContentProgress } from '@/lib/query/contentProgress'

/** Where a package comes from, and how its text is read. */
export type ContentResourceSpec<Value> = {
  key: string
  /** What is published now, if anything. */
  resolve(signal: AbortSignal): Promise<ContentDescriptor | null | undefined>
  /** Throws on a package that it can't read. */
  decode(text: string, descriptor: ContentDescriptor): Value
  /** A copy that comes with the application. */
  bundled?: { descriptor: ContentDescriptor; text(): string | Promise<string> }
}

export type PreparedContent<Value> = Readonly<{
  resource: string
  descriptor: ContentDescriptor
  value: Value
  source: 'installed' | 'bundled' | 'network'
}>

export type ContentPackage = { descriptor: ContentDescriptor; text: string }

export type ContentPorts = {
  hash(text: string): Promise<string>
  byteLength(text: string): number
  storage: {
    current(key: string): Promise<ContentPackage | null>
    /** `assertWanted` throws once the caller has left. */
    publish(key: string, content: ContentPackage, assertWanted: () => void): Promise<void>
  }
  download(
    descriptor: ContentDescriptor,
    signal: AbortSignal,
    onProgress: (loaded: number, total: number | null) => void,
  ): Promise<string>
  progress?(progress: ContentProgress): void
}
