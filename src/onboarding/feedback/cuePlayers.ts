// One player for each sound, kept until onboarding ends or the learner leaves the application.
// Every failure is silent: the screens say the same without their sounds.
import { quietly } from '@/lib/quietly'
import { appState } from '@/platform/app-state'
import { audio } from '@/platform/audio'
import type { CuePlayer } from '@/platform/audio/contract'
import type { InterruptGroup } from './cues'
import { CUE_SOUNDS } from './cueSounds'
import type { CueSoundFile } from './cueSounds'

const players = new Map<CueSoundFile, CuePlayer>()
const lastOfGroup = new Map<InterruptGroup, CuePlayer>()
let stopBackgroundGuard: (() => void) | undefined

/** Tells whether the sound has started. */
export function playCueSound(
  file: CueSoundFile,
  { gain, rate, group }: { gain: number; rate: number; group: InterruptGroup | null },
): boolean {
  try {
    const player = playerOf(file)
    if (group) takeTurn(group, player)
    player.replay({ volume: gain, rate })
    return true
  } catch {
    return false
  }
}

/** Prepares the two most frequent sounds, so that the first tap is heard at once. */
export function warmOnboardingAudio(): void {
  if (appState.current() !== 'active') return
  quietly(() => playerOf('onboarding_select.wav'))
  quietly(() => playerOf('onboarding_commit.wav'))
}

export function releaseOnboardingAudio(): void {
  for (const player of players.values()) {
    quietly(() => player.pause())
    quietly(() => player.release())
  }
  players.clear()
  lastOfGroup.clear()
  stopBackgroundGuard?.()
  stopBackgroundGuard = undefined
}

function playerOf(file: CueSoundFile): CuePlayer {
  stopBackgroundGuard ??= appState.subscribe((state) => {
    if (state !== 'active') releaseOnboardingAudio()
  })
  const player = players.get(file) ?? audio.createCuePlayer(CUE_SOUNDS[file])
  players.set(file, player)
  return player
}

function takeTurn(group: InterruptGroup, player: CuePlayer): void {
  const previous = lastOfGroup.get(group)
  if (previous && previous !== player) quietly(() => previous.pause())
  lastOfGroup.set(group, player)
}
