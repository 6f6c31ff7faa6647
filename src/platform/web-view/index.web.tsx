import {
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useRef,
  useState,
  type CSSProperties,
} from 'react'
import type { WebView as Contract, WebViewProps, WebViewSource } from './contract'

type FrameWindow = Window & typeof globalThis

/** Scripts that are injected expect the phones' way to talk back. */
const MESSAGE_BRIDGE = `window.ReactNativeWebView = { postMessage: (text) => parent.postMessage(text, location.origin) }`
const FILL: CSSProperties = {
  position: 'absolute',
  inset: 0,
  width: '100%',
  height: '100%',
  border: 0,
}

export const WebView: Contract = (props) => {
  const { ref, source, label, testID } = props
  const frame = useRef<HTMLIFrameElement>(null)
  const admitted = useAdmission(props)
  useImperativeHandle(
    ref,
    () => ({ inject: (script) => void pageOf(frame.current)?.eval(script) }),
    [],
  )

  const onMessage = useEffectEvent(({ source: sender, origin, data }: MessageEvent) => {
    const isOurPage =
      sender !== null &&
      sender === frame.current?.contentWindow &&
      origin === new URL(source.uri).origin
    if (isOurPage && typeof data === 'string') props.onMessage(data)
  })
  useEffect(() => {
    const listener = (event: MessageEvent) => onMessage(event)
    addEventListener('message', listener)
    return () => removeEventListener('message', listener)
  }, [])

  const [page, setPage] = useState<{ window: FrameWindow }>()
  const onNavigate = useEffectEvent((event: NavigateEvent) => {
    if (!props.allowsNavigation(event.destination.url)) event.preventDefault()
    else if (!event.destination.sameDocument) props.onLoadStart?.()
  })
  useEffect(() => {
    const left = new AbortController()
    page?.window.navigation?.addEventListener('navigate', (event) => onNavigate(event), {
      signal: left.signal,
    })
    return () => left.abort()
  }, [page])

  function onLoad(): void {
    const loaded = pageOf(frame.current)
    if (!loaded)
      return props.onLoadError?.({ description: 'The frame shows no page of this origin.' })
    const [request] = loaded.performance.getEntriesByType(
      'navigation',
    ) as PerformanceNavigationTiming[]
    if (request && request.responseStatus >= 400) {
      return props.onHttpError?.({ url: request.name, statusCode: request.responseStatus })
    }
    loaded.eval(`${MESSAGE_BRIDGE};${props.documentScript ?? ''}`)
    // Unless a question lies over the page, which was asked while it was loading.
    if (!frame.current!.closest('[inert]')) loaded.focus()
    setPage({ window: loaded })
  }

  if (admitted !== source) return null
  return (
    <iframe
      ref={frame}
      src={source.uri}
      title={label}
      data-testid={testID}
      allow="autoplay"
      style={FILL}
      onLoad={onLoad}
    />
  )
}

/** The source, once its headers have been traded for a cookie. */
function useAdmission({
  source,
  admissionUrl,
  ...events
}: WebViewProps): WebViewSource | undefined {
  const [admitted, setAdmitted] = useState<WebViewSource>()
  const onLoadStart = useEffectEvent(() => events.onLoadStart?.())
  const onRefused = useEffectEvent((statusCode: number) =>
    events.onHttpError?.({ url: source.uri, statusCode }),
  )
  const onFailed = useEffectEvent((error: unknown) =>
    events.onLoadError?.({ description: String(error) }),
  )
  useEffect(() => {
    const left = new AbortController()
    const { signal } = left
    onLoadStart()
    const answer =
      admissionUrl && fetch(admissionUrl, { method: 'POST', headers: source.headers, signal })
    Promise.resolve(answer).then(
      (response) => (response && !response.ok ? onRefused(response.status) : setAdmitted(source)),
      (error: unknown) => signal.aborted || onFailed(error),
    )
    return () => left.abort()
  }, [source, admissionUrl])
  return admitted
}

/** A frame gives no document when it shows another origin, or the browser's own error page. */
const pageOf = (frame: HTMLIFrameElement | null) =>
  frame?.contentDocument?.defaultView as FrameWindow | null | undefined
