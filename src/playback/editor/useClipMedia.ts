import { useEffect, useState } from 'react'
import { loadClipFrames, loadClipWaveform } from './clipMedia'

/** The clip's sound and pictures. They are aids only: what can't be loaded stays empty. */
export function useClipMedia(sourceUri: string | undefined) {
  // The address is empty for a moment while its grant is renewed.
  const [address, setAddress] = useState(sourceUri)
  if (sourceUri && sourceUri !== address) setAddress(sourceUri)
  return {
    samples: useLoaded(address, loadClipWaveform),
    frames: useLoaded(address, loadClipFrames),
  }
}

function useLoaded<Item>(
  address: string | undefined,
  load: (address: string) => Promise<readonly Item[]>,
): readonly Item[] {
  const [items, setItems] = useState<readonly Item[]>([])
  useEffect(() => {
    if (!address) return
    let current = true
    void load(address)
      .catch(() => [])
      .then((loaded) => current && setItems(loaded))
    return () => {
      current = false
    }
  }, [address, load])
  return items
}
