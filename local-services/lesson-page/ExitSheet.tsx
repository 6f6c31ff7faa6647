import { useEffect, useState } from 'react'
import { COURSE_EXIT_FOX_CHUNK_BYTES } from '@/course/model/courseHost'
import type { ExitFoxChunk } from '@/course/player/host/protocol'
import { useHost, type Host } from './host'
import { Sheet } from './Sheet'
import { say } from './texts'

/** The application leaves at once when the page says so: asking first is the page's business. */
export function ExitSheet({ onStay }: { onStay(): void }) {
  const host = useHost()
  const picture = useExitFox()
  return (
    <Sheet label={say('leaveQuestion')} onClose={onStay}>
      <div className="exit-fox">{picture && <img src={picture} alt="" />}</div>
      <h2>{say('leaveQuestion')}</h2>
      <p className="note">{say('leaveNote')}</p>
      <button className="action" onClick={onStay}>
        {say('stay')}
      </button>
      <button className="action secondary" onClick={() => host.request('exit').catch(onStay)}>
        {say('confirmLeave')}
      </button>
    </Sheet>
  )
}

/** A phone has the picture with it, also when the network has gone. */
function useExitFox(): string | undefined {
  const host = useHost()
  const { packagedExitFox } = host.environment
  const [packaged, setPackaged] = useState<string>()
  useEffect(() => {
    if (packagedExitFox) readPoster(host).then(setPackaged, () => {})
  }, [host, packagedExitFox])
  return packagedExitFox ? packaged : 'assets/fox-exit.webp'
}

async function readPoster(host: Host): Promise<string> {
  let bytes = ''
  for (let offset = 0, total = 1; offset < total; offset += COURSE_EXIT_FOX_CHUNK_BYTES) {
    const { base64, totalBytes } = await host.request<ExitFoxChunk>('exit-fox', {
      asset: 'poster',
      offset,
    })
    bytes += atob(base64)
    total = totalBytes
  }
  return `data:image/webp;base64,${btoa(bytes)}`
}
