/*
 * Reads a scene, a line of words with ` / ` between shots, into what each shot shows. A word is
 * tried as place, light, act, weather and speaker in that order, and one that fits none is a
 * subject. Place, light and weather pass on to the next shot, while act, speaker and subjects
 * start afresh. `park walk / sleep` gives two shots in the park, the second asleep.
 */
import type { Script } from '../../../local-services/content/clipSources.ts'
import { pictureOf } from '../../../local-services/content/language/lexicon.ts'
import { ACTS } from './acts.ts'
import { PLACES } from './places.ts'
import { LIGHTS, WEATHERS } from './sky.ts'
import type { Light, Weather } from './sky.ts'

export type Shot = {
  place: string
  light: Light
  weather?: Weather
  act: string
  /** The role that speaks and acts. */
  speaker: 'hero' | 'friend'
  subjects: Subject[]
}

export type Subject = {
  picture: string
  /** It hops when this word is said. */
  word?: string
  manner?: (typeof MANNERS)[number]
}

/**
 * Written after a colon: `teapot:big` is the picture `teapot` shown big.
 */
const MANNERS = ['big', 'small', 'two', 'three', 'sky', 'floor', 'table', 'under', 'pass'] as const

/**
 * `tall` anywhere in the scene counts for the whole clip, which is why `shotsOf` passes over the
 * word.
 */
export const isPortrait = ({ scene }: Script) => scene.split(' ').includes('tall')

/** One shot for the whole line, or one for each sentence. A shot keeps the setting of the one before. */
export function shotsOf({ scene }: Script): Shot[] {
  let setting: Pick<Shot, 'place' | 'light' | 'weather'> = { place: '', light: 'day' }
  return scene.split(' / ').map((directions) => {
    const shot: Shot = { ...setting, act: 'talk', speaker: 'hero', subjects: [] }
    for (const direction of directions.split(' ')) {
      const weather = WEATHERS.find((each) => each === direction)
      if (direction in PLACES) shot.place = direction
      else if (direction in LIGHTS) shot.light = direction as Light
      else if (direction in ACTS) shot.act = direction
      else if (weather) shot.weather = weather
      else if (direction === 'grey') shot.speaker = 'friend'
      else if (direction !== 'tall') shot.subjects.push(subjectOf(direction))
    }
    // Only the first shot can fail here, since later ones inherit a place.
    if (!shot.place) throw new Error(`"${scene}" names no place`)
    // Before the setting is saved, so the next shot inherits the cloudy light too.
    if (shot.weather === 'rain' && shot.light === 'day') shot.light = 'cloudy'
    setting = { place: shot.place, light: shot.light, weather: shot.weather }
    return shot
  })
}

function subjectOf(direction: string): Subject {
  const [name = '', how] = direction.split(':')
  const manner = MANNERS.find((each) => each === how)
  // A misspelt manner stops the work and is not silently dropped.
  if (how && !manner) throw new Error(`Nothing can be shown as ${how}`)
  // Plain letters, digits and hyphens name a picture directly. Anything else is taken as a word of
  // the line: its picture is looked up, and the word is kept so that the subject can hop to it.
  if (/^[\w-]+$/.test(name)) return { picture: name, manner }
  return { picture: pictureOf(name), word: name, manner }
}
