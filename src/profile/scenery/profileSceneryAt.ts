import { deviceClock } from '@/lib/deviceClock'
import { clamp01, lerp } from '@/lib/interpolation'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

export type ProfileScene = {
  readonly sky: Tint
  readonly horizon: Tint
  /** Where the sun and the moon stand on their arcs. */
  readonly day: ArcPosition
  readonly night: ArcPosition
  /** How strong the sun's glow and the clouds' shadows are. */
  readonly daylight: number
  /** How strong the stars and the moon's glow are. */
  readonly starlight: number
  /** How far the clouds' shadows are shifted to the right, in points. */
  readonly shadowOffset: number
  readonly cloudTop: string
  readonly cloudBase: string
  readonly water: string
  readonly leaf: string
}

type Tint = { readonly color: string; readonly alpha: number }
/** `x` runs from 88 in the east to 12 in the west, `y` from 12 at both ends to 24 in the middle. */
type ArcPosition = { readonly x: number; readonly y: number }
type Rgba = readonly [red: number, green: number, blue: number, alpha: number]

const { dayCycle, ...colors } = nativeVisualTokens.scenery

/** The landscape as the learner would see it out of the window, by the clock on the device. */
export function profileSceneryAt(moment: Date): ProfileScene {
  const clock = deviceClock().read(moment)
  const minute = clock.getUTCHours() * 60 + clock.getUTCMinutes() + clock.getUTCSeconds() / 60
  const nextIndex = dayCycle.findIndex((frame) => frame.minute > minute)
  const [from, to] = [dayCycle[nextIndex - 1]!, dayCycle[nextIndex]!]
  const share = (minute - from.minute) / (to.minute - from.minute)
  const brightness = lerp(from.brightness, to.brightness, share)
  const ofDay = clamp01((brightness - 0.4) / 0.5)
  const byDaylight = ({ night, day }: { night: Rgba; day: Rgba }) =>
    colorString(blend(night, day, ofDay))

  const sun = arcPosition((minute - 360) / 720)
  // The moon's night runs past midnight.
  const nightMinute = minute < 720 ? minute + 1440 : minute
  return {
    sky: tint(blend(from.sky, to.sky, share)),
    horizon: tint(blend(from.horizon, to.horizon, share)),
    day: sun,
    night: arcPosition((nightMinute - 1080) / 720),
    daylight: clamp01((minute - 330) / 42) * (1 - clamp01((minute - 1065) / 45)),
    starlight: Math.max(1 - clamp01((minute - 280) / 83), clamp01((minute - 1095) / 87)),
    shadowOffset: (50 - sun.x) * 0.58,
    cloudTop: byDaylight(colors.cloudTop),
    cloudBase: byDaylight(colors.cloudBase),
    water: byDaylight(colors.water),
    leaf: byDaylight(colors.leaf),
  }
}

function arcPosition(share: number): ArcPosition {
  const angle = Math.PI * clamp01(share)
  return { x: 50 + 38 * Math.cos(angle), y: 12 + 12 * Math.sin(angle) }
}

const blend = (from: Rgba, to: Rgba, share: number): Rgba => [
  lerp(from[0], to[0], share),
  lerp(from[1], to[1], share),
  lerp(from[2], to[2], share),
  lerp(from[3], to[3], share),
]

const tint = (color: Rgba): Tint => ({ color: colorString(color), alpha: color[3] })

function colorString([red, green, blue, alpha]: Rgba): string {
  const digits = [red, green, blue, alpha * 255].map((channel) =>
    Math.round(channel).toString(16).padStart(2, '0'),
  )
  return `#${digits.join('')}`
}
