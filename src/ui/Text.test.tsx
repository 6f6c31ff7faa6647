// @vitest-environment jsdom
import { render, screen } from '@testing-library/react'
import { describe, expect, it } from 'vitest'
import { fonts } from '@/platform/fonts'
import { Text, TextClassContext, usesTextTracking } from './Text'
import { cn } from './classNames'

// Each case spreads its inputs into cn as separate arguments and compares the whole string, so
// order counts as well as survival: 'text-ui-title' after 'text-ink text-ui-label' removes the
// earlier size and leaves the colour.
describe('cn', () => {
  it.each([
    [
      ['text-ink text-ui-label', 'text-ui-title'],
      'text-ink text-ui-title',
      'a size keeps the colour',
    ],
    [['text-ui-label', 'text-action'], 'text-ui-label text-action', 'a colour keeps the size'],
    [['p-page', 'p-4'], 'p-4', 'our own spacing names yield to numbers'],
    [['rounded-sheet', 'rounded-full'], 'rounded-full', 'so do our radii'],
    [['opacity-disabled-muted', 'opacity-100'], 'opacity-100', 'and opacities'],
    [['bg-fill', 'active:bg-rule'], 'bg-fill active:bg-rule', 'a state of its own'],
    [
      ['leading-metric-value', 'text-ui-body'],
      'text-ui-body',
      'a size brings its own line, so a line class stands after it',
    ],
    [
      ['a', ['b', [false, 'c']], { d: true, e: 0 }, null, undefined, 0, ''],
      'a b c d',
      'any nesting',
    ],
  ])('%j gives %s: %s', (inputs, classes) => {
    expect(cn(...inputs)).toBe(classes)
  })
})

// Only the part before the first hyphen or underscore counts, in lower case: 'EN_gb' becomes 'en',
// which is in the set. An undefined language becomes an empty string, which is not.
describe('usesTextTracking', () => {
  it.each([
    ['en-US', true],
    ['EN_gb', true],
    ['zh-Hant', false],
    ['ja', false],
    [undefined, false],
  ])('%s: %s', (language, spaced) => {
    expect(usesTextTracking(language)).toBe(spaced)
  })
})

describe('Text', () => {
  const classesOf = (text: string) => screen.getByText(text).className

  it('starts from ink, label size and the regular face, without spacing', () => {
    render(<Text language="en">Plain</Text>)
    // Anchored at the end only, so the platform may put classes of its own in front. No tracking
    // class may follow: the language is Latin, but without a typography there is no tracking to
    // add.
    expect(classesOf('Plain')).toMatch(/text-ink text-ui-label font-normal$/)
  })

  it('lets what is named on the text win over the control around it, and classes over both', () => {
    render(
      <TextClassContext value="text-action-foreground text-ui-body font-semibold">
        <Text typography="caption" language="en">
          Named
        </Text>
        <Text typography="caption" weight="bold" className="text-ui-micro text-danger">
          Classed
        </Text>
      </TextClassContext>,
    )
    // The caption size removes the context's text-ui-body. The context's weight stays, since this
    // text names none, and 'en' brings the tracking.
    expect(classesOf('Named')).toMatch(
      /text-action-foreground font-semibold text-ui-caption tracking-ui-caption$/,
    )
    // The weight property replaces the context's semibold, and className, merged last, replaces
    // the caption size and the colour. Without a language there is no tracking.
    expect(classesOf('Classed')).toMatch(/font-bold text-ui-micro text-danger$/)
  })

  it('hands its looks to a single child, whose own properties win', () => {
    const order: string[] = []
    render(
      <Text asChild typography="title" testID="outer" onPress={() => order.push('text')}>
        <Text testID="inner" className="text-danger" onPress={() => order.push('child')}>
          Child
        </Text>
      </Text>,
    )
    // The lookup succeeds only if the child's testID has replaced 'outer'. Handlers are not
    // replaced but chained, the child's first.
    screen.getByTestId('inner').click()
    expect(order).toEqual(['child', 'text'])
    expect(classesOf('Child')).toMatch(/ text-ui-title text-danger /)
  })

  it('draws nothing in place of a child that is no element', () => {
    const { container } = render(<Text asChild>words</Text>)
    expect(container.innerHTML).toBe('')
  })
})

it('draws Japanese in the packaged face where there is one, unless the text has its own', () => {
  // A module-wide value that Text reads while it renders. It is deleted right after render and
  // before the expectations, so a failing one cannot leave it set for other tests.
  fonts.japanese = 'Packaged'
  render(
    <TextClassContext value="font-semibold">
      <Text language="ja" weight="bold" style={{ fontFamily: 'sans-serif' }}>
        直
      </Text>
      <Text language="ja">角</Text>
      <Text language="ja" weight="bold" style={{ fontWeight: '400' }}>
        画
      </Text>
      <Text language="ja" style={{ fontFamily: 'Course' }}>
        骨
      </Text>
      <Text language="zh">海</Text>
    </TextClassContext>,
  )
  delete fonts.japanese
  const faceOf = (text: string) => {
    const { fontFamily, fontWeight } = getComputedStyle(screen.getByText(text))
    return `${fontFamily} ${fontWeight}`
  }
  // The bold property gives 700 over the context's semibold, and 'sans-serif' does not count as a
  // face of the text's own.
  expect(faceOf('直')).toBe('Packaged 700')
  expect(faceOf('角')).toBe('Packaged 600')
  // A fontWeight in the style goes before the bold class, so the result is 400, not 700.
  expect(faceOf('画')).toBe('Packaged 400')
  expect(faceOf('骨')).toMatch(/^Course/)
  expect(faceOf('海')).not.toContain('Packaged')
})
