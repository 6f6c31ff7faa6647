// @vitest-environment jsdom
import { render, screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { Markdown } from './Markdown'

it('lets an answer bring in no markup, no picture and no link but one over https', () => {
  const text = [
    '<script>alert(1)</script>',
    '**は** <img src=x onerror=alert(1)> ![a cat](https://elsewhere.test/cat.png)',
    '[safe](https://example.test) [script](javascript:alert(1)) [plain](http://example.test)',
  ].join('\n\n')
  const { container } = render(<Markdown text={text} />)
  expect(container.querySelector('script, img')).toBeNull()
  expect(container.textContent).toBe('は  a catsafe script plain')
  expect(screen.getAllByRole('link').map((link) => link.textContent)).toEqual(['safe'])
})
