/*
 * Reads the onboarding takes from their source file and names the video and poster that belong to
 * each. Every call of `takeSources`, and so of `montageSources`, reads the file again.
 */
import { scriptKey } from './clipSources.ts'
import type { Script } from './clipSources.ts'
import { readLine } from './language/readLine.ts'
import { sourceRows } from './sourceRows.ts'

export type TakeSource = Script & { id: string }

/**
 * A missing cell becomes an empty string, and cells after the third are ignored.
 */
export const takeSources = (): TakeSource[] =>
  sourceRows('takes.txt').map(({ cells: [id = '', marked = '', scene = ''] }) => ({
    id,
    line: readLine(marked),
    scene,
  }))

/**
 * The id comes first, so two takes with the same script still have different keys.
 */
export const takeKey = (take: TakeSource) => `${take.id}|${scriptKey(take)}`

/** Below the assets. */
export const takeFiles = (id: string) => ({
  video: `onboarding/pool/videos/${id}.mp4`,
  poster: `onboarding/pool/posters/${id}.jpg`,
})

export const MONTAGE_FILES = {
  video: 'onboarding/loops/goal-cinema-montage.mp4',
  poster: 'onboarding/loops/goal-cinema-montage-poster.jpg',
}

/** The takes whose beginnings make the montage. */
export const montageSources = () =>
  takeSources().filter(({ id }) => ['T1_P2_A', 'T2_P5_A', 'T2_P5_C', 'T3_P2_B'].includes(id))
