/*
 * Paints the sky with its sun, clouds or stars, and the weather that falls through the picture.
 * Both exported functions work out positions from the time and from scatter of an index, and keep
 * no state between frames. drawSky fills the whole background, so it has to run before anything
 * else is painted, while drawWeather adds its flakes to what is there.
 */
import { oval, scatter, slab, swing } from './canvas.ts'
import type { Pen } from './canvas.ts'
import { WORLD } from './places.ts'

/** The sky from top to horizon, and the veil that this light lays over the land. */
export const LIGHTS = {
  day: { sky: ['#74c3f2', '#dff4fd'], veil: '#00000000', clouds: '#ffffff' },
  morning: { sky: ['#9fd0f5', '#ffe9bd'], veil: '#ffd9901c', clouds: '#fff8ec' },
  evening: { sky: ['#8f7cc9', '#ffb778'], veil: '#d8603238', clouds: '#ffd5b8' },
  night: { sky: ['#172252', '#485a9e'], veil: '#1a245c80', clouds: undefined },
  cloudy: { sky: ['#9dabbd', '#dbe2e8'], veil: '#56688224', clouds: '#c4cdd8' },
}
export type Light = keyof typeof LIGHTS

export const WEATHERS = ['rain', 'snow', 'petals', 'leaves'] as const
export type Weather = (typeof WEATHERS)[number]

export function drawSky(pen: Pen, light: Light, time: number): void {
  const { sky, clouds } = LIGHTS[light]
  const gradient = pen.createLinearGradient(0, -60, 0, 300)
  // The index serves as the position, 0 for the top and 1 for the horizon. A third colour would
  // land at 2, which addColorStop rejects.
  sky.forEach((color, at) => gradient.addColorStop(at, color))
  pen.fillStyle = gradient
  pen.fillRect(WORLD.x, WORLD.y, WORLD.width, 500)
  if (light === 'morning') drawSun(pen, '#ffe27a', [400, 165])
  if (light === 'evening') drawSun(pen, '#ff8f5a', [215, 215])
  // A light without a cloud colour gets stars instead.
  if (!clouds) return drawStars(pen, time)
  for (let at = 0; at < 5; at += 1) {
    const [x, y] = [at * 135 + time * 5, -40 + scatter(at + 20) * 190]
    slab(pen, clouds, [x - 44, y, 92, 24], 12)
    oval(pen, clouds, [x - 10, y + 2, 20])
    oval(pen, clouds, [x + 16, y + 6, 15])
  }
}

function drawSun(pen: Pen, color: string, [x, y]: [number, number]): void {
  // Appends an alpha of hex 50, about 31 percent, for the glow, so the colour must be written with
  // six digits.
  oval(pen, `${color}50`, [x, y, 50])
  oval(pen, color, [x, y, 34])
}

function drawStars(pen: Pen, time: number): void {
  for (let at = 0; at < 60; at += 1) {
    // The scattered offset keeps the stars from twinkling in step.
    const size = 1.5 + 0.6 * swing(time + scatter(at) * 2, 2)
    oval(pen, '#fff6d0', [scatter(at) * 576, -100 + scatter(at + 99) * 350, size])
  }
}

const FALLING = {
  rain: { color: '#ffffffa0', count: 60, speed: 520, size: [1.1, 11], sway: 0 },
  snow: { color: '#ffffff', count: 70, speed: 45, size: [3.5, 3.5], sway: 10 },
  petals: { color: '#ffdbe7', count: 36, speed: 55, size: [5.5, 3.5], sway: 20 },
  leaves: { color: '#e2622f', count: 26, speed: 60, size: [7, 4], sway: 24 },
} as const

export function drawWeather(pen: Pen, weather: Weather, time: number): void {
  const { color, count, speed, size, sway } = FALLING[weather]
  for (let at = 0; at < count; at += 1) {
    const x = scatter(at) * 576 + sway * swing(time + at, 2.7)
    // The remainder brings a flake that leaves at the bottom back in at the top. Snow that starts
    // 100 down is at 190 after 2 seconds.
    const y = WORLD.y + ((scatter(at + 300) * WORLD.height + time * speed) % WORLD.height)
    oval(pen, color, [x, y, size[0], size[1]])
  }
}
