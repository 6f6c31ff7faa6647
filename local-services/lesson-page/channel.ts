// The two ends of the line between a course page and the application that shows it.

type PageWindow = Window & {
  ReactNativeWebView?: { postMessage(text: string): void }
  miveloCourseReceive?: (record: never) => void
}

const page: PageWindow = window

export function post(record: object): void {
  const text = JSON.stringify({ version: 1, ...record })
  if (page.ReactNativeWebView) page.ReactNativeWebView.postMessage(text)
  else parent.postMessage(text, location.origin) // in a browser, the page stands in a frame
}

/** Tells the application that its records can come. */
export function listen<Received>(receive: (record: Received) => void): void {
  page.miveloCourseReceive = receive
  post({ type: 'ready' })
}
