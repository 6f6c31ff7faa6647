import inter400 from '@expo-google-fonts/inter/400Regular/Inter_400Regular.ttf'
import inter500 from '@expo-google-fonts/inter/500Medium/Inter_500Medium.ttf'
import inter600 from '@expo-google-fonts/inter/600SemiBold/Inter_600SemiBold.ttf'
import inter700 from '@expo-google-fonts/inter/700Bold/Inter_700Bold.ttf'
import notoSansJpBold from '@expo-google-fonts/noto-sans-jp/700Bold/NotoSansJP_700Bold.ttf'
import { useEffect, useSyncExternalStore } from 'react'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { fonts } from '@/platform/fonts'

const FACES = [
  { family: 'Inter_400Regular', file: inter400 },
  { family: 'Inter_500Medium', file: inter500 },
  { family: 'Inter_600SemiBold', file: inter600 },
  { family: 'Inter_700Bold', file: inter700 },
  { family: 'CourseJapaneseBold', file: notoSansJpBold, large: true },
]

const store = createSnapshotStore({ settled: false })
let loading: Promise<void> | undefined

/** True once every typeface is there, or can't be had: a damaged file must not keep the learner out. */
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
