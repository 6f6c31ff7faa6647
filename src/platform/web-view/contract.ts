import type { ComponentType, Ref } from 'react'

/** The headers go with the first request only. */
export type WebViewSource = { uri: string; headers?: Readonly<Record<string, string>> }

export type WebViewHandle = {
  /** Runs a script in the page, if there is one. Nothing comes back. */
  inject(script: string): void
}

export type WebViewEvents = {
  /** The page has called `ReactNativeWebView.postMessage`, or, in a frame, its parent's `postMessage`. */
  onMessage(text: string): void
  onLoadStart?(): void
  onLoadError?(error: { code?: number; description?: string }): void
  onHttpError?(error: { url: string; statusCode: number }): void
  /** The system has ended the page's process. iOS says this, Android the next. */
  onProcessTerminated?(): void
  onRenderProcessGone?(details: { didCrash: boolean }): void
}

export type WebViewProps = WebViewEvents & {
  ref?: Ref<WebViewHandle>
  source: WebViewSource
  /** A frame can't send headers. It posts them here first, and this address must answer with a cookie. */
  admissionUrl?: string
  /** Runs in every document: before its content where that is possible, and again after it. */
  documentScript?: string
  allowsNavigation(url: string): boolean
  transparent?: boolean
  /** What a screen reader calls it. */
  label: string
  testID?: string
}

/**
 * Fills its parent with a page of our own, as a part of the application: private, without zoom or
 * further windows, and free to play media. A browser can show only pages of its own origin so.
 */
export type WebView = ComponentType<WebViewProps>
