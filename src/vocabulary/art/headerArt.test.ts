import { expect, it } from 'vitest'
import { cardWords } from './cardWords'
import { handAt } from './handPath'
import { headerGeometry } from './headerGeometry'

it.each([
  [[], ['駅', '電車', '切符']],
  [
    ['猫', ' ', '猫', ' 犬'],
    ['猫', ' 犬', '駅'],
  ],
  [['電車'], ['電車', '駅', '切符']],
])('makes three different cards of %j', (words, cards) => {
  expect(cardWords(words)).toEqual(cards)
})

it.each([
  [0, 170.45, 0.6728],
  [0.4, 183.68, 1.2988],
  [0.66, 174.24, 1.4514],
  [0.85, 169.39, 0.5467],
  [1, 170.45, 0.6728],
])('reaches the card at %d of the cycle', (moment, degrees, scale) => {
  expect((handAt(moment, 'armAngle') * 180) / Math.PI).toBeCloseTo(degrees, 1)
  expect(handAt(moment, 'armScale')).toBeCloseTo(scale, 3)
})

it('stretches the landscape down to the cards on a phone, and moves it up on a wide screen', () => {
  const near = (value: number) => expect.closeTo(value, 1)
  const phone = headerGeometry({ windowWidth: 390, topInset: 47, measuredHeight: 200 })
  expect(phone).toMatchObject({
    foxWidth: near(159.9),
    landscape: { top: near(0), height: near(270) },
    glintTop: near(197.1),
  })
  expect(phone.veil.map(({ offset }) => offset.toFixed(4))).toEqual([
    '0.0000',
    '0.3148',
    '0.7444',
    '0.9074',
    '1.0000',
  ])
  expect(headerGeometry({ windowWidth: 800, topInset: 24, measuredHeight: 0 })).toMatchObject({
    foxWidth: 176,
    landscape: { top: near(-188), height: near(463.1) },
  })
})
