import { uuidBytesToHyphenated } from '@/lib/ids/uuidBytes'
import { quietly } from '@/lib/quietly'
import { createListeners } from '@/lib/state/listeners'
import { crypto } from '@/platform/crypto'

export type ProductEvent = {
  /** Snake case. */
  name: string
  properties: Record<string, unknown>
  id: string
  time: Date
}
type ProductListener = (event: ProductEvent) => void

const observers = createListeners<[ProductEvent]>()
let sink: ProductListener | undefined

/** Hears of every event, whatever the learner has agreed to. It must stay on the device. */
export function addProductObserver(observer: ProductListener): () => void {
  return observers.subscribe(observer)
}

/** The one who may send events away. */
export function setProductEventSink(next: ProductListener | undefined): void {
  sink = next
}

/** Notes something that the learner did. Never fails. */
export function captureProduct(
  name: string,
  properties: Record<string, unknown> = {},
  id?: string,
): void {
  if (!sink && observers.size === 0) return
  const event = { name, properties, id: id ?? productId(), time: new Date() }
  observers.notify(event)
  quietly(() => sink?.(event))
}

export function productId(): string {
  try {
    return crypto.randomUuid()
  } catch {
    const bytes = crypto.randomBytes(16)
    bytes[6] = (bytes[6]! & 0x0f) | 0x40
    bytes[8] = (bytes[8]! & 0x3f) | 0x80
    return uuidBytesToHyphenated(bytes)
  }
}
