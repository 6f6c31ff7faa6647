import { fetch } from '../fetch'
import type { DownloadOptions } from './contract'

/** Downloads a whole body into memory, and reports its progress. */
export async function fetchBody(url: string, { headers, signal, onProgress }: DownloadOptions) {
  const response = await fetch(url, { headers, signal, cache: 'no-store' })
  const total = Number(response.headers.get('content-length')) || null
  const chunks: Uint8Array<ArrayBuffer>[] = []
  const reader = response.body?.getReader()
  let loaded = 0
  for (let part = await reader?.read(); part?.value; part = await reader?.read()) {
    chunks.push(part.value)
    loaded += part.value.length
    onProgress?.(loaded, total)
  }
  return { status: response.status, type: response.headers.get('content-type') ?? '', chunks }
}
