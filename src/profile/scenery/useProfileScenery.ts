/*
 * Keeps the scene in step with the time: on becoming visible it is renewed at once and then every
 * 30 seconds, and hiding stops the timer.
 */
import { useEffect, useMemo, useState } from 'react'
import { useAppActive } from '@/ui/useAppActive'
import { profileSceneryAt, type ProfileScene } from './profileSceneryAt'

export type ProfileScenery = { scene: ProfileScene; visible: boolean }

const REFRESH_MS = 30_000

const sceneNow = () => profileSceneryAt(new Date())

/** The scene of this hour. While nobody sees it, it stays as it was. */
export function useProfileScenery(active: boolean): ProfileScenery {
  const visible = useAppActive() && active
  const [scene, setScene] = useState(sceneNow)
  useEffect(() => {
    if (!visible) return
    const refresh = () => setScene(sceneNow())
    refresh()
    const timer = setInterval(refresh, REFRESH_MS)
    return () => clearInterval(timer)
  }, [visible])
  // The same object until one of the two changes, so that the memoised ProfileHeaderArt can skip
  // renders.
  return useMemo(() => ({ scene, visible }), [scene, visible])
}
