import { useEffect, useSyncExternalStore } from 'react'
import notoSansJpBold from '../../assets/fonts/NotoSansJP_700Bold.ttf'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { fonts } from '@/platform/fonts'
import { interFiles } from '@/platform/fonts/interFiles'

const FACES = [
  { family: 'Inter_400Regular', file: interFiles.regular },
  { family: 'Inter_500Medium', file: interFiles.medium },
  { family: 'Inter_600SemiBold', file: interFiles.semibold },
  { family: 'Inter_700Bold', file: interFiles.bold },
  { family: 'CourseJapaneseBold', file: notoSansJpBold },
]

const store = createSnapshotStore({ settled: false })
let loading: Promise<void> | undefined

/** True once styles can ask for every typeface, or it can't be had: a damaged file must not keep the learner out. */
export function useAppFonts(): boolean {
  useEffect(() => {
    loading ??= fonts
      .load(FACES)
      .catch(() => {})
      .then(() => store.update({ settled: true }))
  }, [])
  return useSyncExternalStore(store.subscribe, isSettled, isSettled)
}

const isSettled = () => store.getSnapshot().settled
