import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { View } from 'react-native'
import { courseUrl } from '@/course/content/courseUrl'
import { COURSE_HOST_VERSION } from '@/course/model/courseHost'
import { parseJson } from '@/lib/ids/publicIds'
import { asRecord } from '@/lib/valueChecks'
import { WebView } from '@/platform/web-view'
import type { WebViewHandle, WebViewSource } from '@/platform/web-view/contract'
import { ServiceErrorScreen } from '@/ui/errors/ServiceErrorScreen'
import { deliveryScript } from '../host/pageScripts'
import type { TextFeedCard } from './textFeedCard'
import { useTextFeed, type TextFeedProps } from './useTextFeed'

type TextFeedPageProps = Pick<TextFeedProps, 'visible' | 'onVisualReady'> & {
  card: TextFeedCard
  onRecord(record: Record<string, unknown>): void
}

const PAINT_TIMEOUT_MS = 15_000
const NOT_CONFIGURED = new Error('Text feed renderer is not configured.')

/** Words that have no clips, as cards on a web page. */
export function TextFeedController(props: TextFeedProps) {
  return <TextFeedPage {...props} {...useTextFeed(props)} />
}

/** A retry loads the page anew, at the card that the learner had reached. */
export function TextFeedPage(props: TextFeedPageProps) {
  const [source] = useState(textFeedSource)
  const [error, setError] = useState<Error>()
  if (source && !error) return <Renderer {...props} source={source} onError={setError} />
  return <ServiceErrorScreen error={error ?? NOT_CONFIGURED} onRetry={() => setError(undefined)} />
}

function Renderer(
  props: TextFeedPageProps & { source: WebViewSource; onError(error: Error): void },
) {
  const { source, card, visible, onRecord, onError } = props
  const view = useRef<WebViewHandle>(null)
  const listening = useRef(false)
  const [painted, setPainted] = useState(false)

  const delivery = deliveryScript({ type: 'text-feed', card })
  useEffect(() => {
    if (listening.current) view.current?.inject(delivery)
  }, [delivery])

  useEffect(() => {
    if (painted) return
    const timer = setTimeout(
      () => onError(new Error('Text feed renderer did not respond.')),
      PAINT_TIMEOUT_MS,
    )
    return () => clearTimeout(timer)
  }, [painted, onError])

  const onVisualReady = useEffectEvent(props.onVisualReady)
  useEffect(() => {
    if (painted && visible) onVisualReady()
  }, [painted, visible])

  function onMessage(text: string): void {
    const record = asRecord(parseJson(text))
    if (record.version !== COURSE_HOST_VERSION) return
    if (record.type === 'ready') {
      listening.current = true
      return view.current?.inject(delivery)
    }
    if (!listening.current) return
    if (record.type === 'painted') setPainted(true)
    onRecord(record)
  }

  return (
    <View className="flex-1">
      <WebView
        ref={view}
        testID="text-feed-webview"
        label={card.word}
        source={source}
        allowsNavigation={(url) => url === source.uri}
        onMessage={onMessage}
        onLoadError={() => onError(new Error('Text feed renderer failed to load.'))}
      />
    </View>
  )
}

export function textFeedSource(): WebViewSource | undefined {
  try {
    return { uri: new URL('text-feed/text-feed.html', courseUrl()).href }
  } catch {
    return undefined
  }
}
