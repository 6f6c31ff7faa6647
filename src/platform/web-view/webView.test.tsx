// @vitest-environment jsdom
import { render } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import type { WebViewProps } from 'react-native-webview'
import { WebView } from './index.tsx'

let page: WebViewProps
vi.mock('react-native-webview', () => ({
  WebView: (props: WebViewProps) => {
    page = props
    return null
  },
}))

it.each([
  { url: 'https://lessons.test/course/1', believed: true },
  { url: 'https://lessons.test', believed: true }, // Android names only the origin
  { url: 'https://lessons.test.evil.test/', believed: false },
  { url: 'https://evil.test/', believed: false },
])('believes $url: $believed', ({ url, believed }) => {
  const host = { onMessage: vi.fn(), onLoadStart: vi.fn(), onLoadError: vi.fn() }
  render(
    <WebView
      {...host}
      label="Lesson"
      source={{ uri: 'https://lessons.test/course/1' }}
      allowsNavigation={(to) => new URL(to).host === 'lessons.test'}
    />,
  )
  page.onLoadStart?.({ nativeEvent: { url } } as never)
  page.onMessage?.({ nativeEvent: { url, data: 'ready' } } as never)
  expect(host.onMessage.mock.calls).toEqual(believed ? [['ready']] : [])
  expect(host.onLoadError).toHaveBeenCalledTimes(believed ? 0 : 1)
  expect(host.onLoadStart).toHaveBeenCalledTimes(believed ? 1 : 0)
})
