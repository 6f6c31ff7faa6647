// @vitest-environment jsdom
import { render } from '@testing-library/react'
import { describe, expect, it } from 'vitest'
import { BRAND_ICON_NAMES, BrandIcon, glyphLooks } from './BrandIcon'
import type { BrandIconProps } from './BrandIcon'

describe('BrandIcon', () => {
  const draw = (props: BrandIconProps) => render(<BrandIcon {...props} />).container

  it('draws every name', () => {
    for (const name of BRAND_ICON_NAMES) {
      expect(draw({ name, size: 20 }).querySelectorAll('path, line, rect').length, name).not.toBe(0)
    }
  })

  it('picks the weight by name: a filled play button, a thin chevron', () => {
    const play = (weight?: 'fill' | 'bold') =>
      draw({ name: 'media.play', size: 20, weight }).innerHTML
    expect(play()).toBe(play('fill'))
    expect(play()).not.toBe(play('bold'))
    const stroke = (weight?: 'regular') =>
      draw({ name: 'clip.explain', size: 20, weight })
        .querySelector('svg')
        ?.getAttribute('stroke-width')
    expect([stroke(), stroke('regular')]).toEqual(['24', '16'])
  })

  it.each<[string, Partial<BrandIconProps>, string]>([
    ['a class', { className: 'text-danger' }, '#dd2a16'],
    ['a class at part of its strength', { className: 'text-media-foreground/40' }, '#ffffff66'],
    ['a style', { style: { color: '#123456', textShadowRadius: 3 } }, '#123456'],
    ['a colour, over everything', { color: '#abcdef', className: 'text-ink' }, '#abcdef'],
  ])('takes its colour from %s', (_, props, color) => {
    const svg = draw({ name: 'clip.loop-audio', size: 20, ...props }).querySelector('svg')
    expect(svg?.getAttribute('stroke')).toBe(color)
  })
})

describe('glyphLooks', () => {
  it('leaves no style behind where there was only text to style', () => {
    expect(glyphLooks({ color: '#fff', textShadowRadius: 3 })).toEqual({ color: '#fff' })
    expect(glyphLooks([{ margin: 2 }, { textShadowColor: '#000' }]).style).toEqual({ margin: 2 })
  })
})
