import { createAudioPlayer, setAudioModeAsync } from 'expo-audio'
import type { AudioPlayer } from 'expo-audio'
import { Platform } from 'react-native'

let mode: Promise<void> | undefined
let keeper: AudioPlayer | undefined

/**
 * To be called before each sound. Unless it is told so, the system silences the clip and other music
 * for a sound, and an iPhone whose ringer is off stays silent.
 */
export async function prepareAudioSession(): Promise<void> {
  mode ??= setAudioModeAsync({
    interruptionMode: 'mixWithOthers',
    playsInSilentMode: true,
    shouldPlayInBackground: false,
    shouldRouteThroughEarpiece: false,
    allowsRecording: false,
  }).catch(() => {})
  await mode
  if (Platform.OS === 'ios') keepSession()
}

/**
 * After its last player, `expo-audio` 58 ends an iPhone's audio session, and with it the clip that plays
 * by `expo-video`. A player without a sound that is never released prevents that. While a call has the
 * session it isn't counted, so it is started again before each sound.
 */
function keepSession(): void {
  keeper ??= createAudioPlayer(null, { keepAudioSessionActive: true })
  keeper.play()
}
