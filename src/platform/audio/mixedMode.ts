import { setAudioModeAsync } from 'expo-audio'

let mode: Promise<void> | undefined

/**
 * Unless it is told so, the system silences the clip and other music for each sound, and an iPhone
 * whose ringer is off stays silent.
 */
export const setMixedMode = (): Promise<void> =>
  (mode ??= setAudioModeAsync({
    interruptionMode: 'mixWithOthers',
    playsInSilentMode: true,
    shouldPlayInBackground: false,
    shouldRouteThroughEarpiece: false,
    allowsRecording: false,
  }).catch(() => {}))
