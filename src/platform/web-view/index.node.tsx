import { useImperativeHandle, useLayoutEffect, useState } from 'react'
import { runInNewContext } from 'node:vm'
import type { WebView as Contract, WebViewProps } from './contract'

/** A view that loads nothing. Tests play its page: they raise its events, and give it globals. */
export type MountedWebView = { props: WebViewProps; window: Record<string, unknown> }

const mounted = new Set<MountedWebView>()

export const mountedWebViews = (): MountedWebView[] => [...mounted]

export const WebView: Contract = (props) => {
  const [view] = useState<MountedWebView>({ props, window: {} })
  useLayoutEffect(() => {
    mounted.add(Object.assign(view, { props }))
    return () => void mounted.delete(view)
  })
  useImperativeHandle(
    props.ref,
    () => ({ inject: (script) => void runInNewContext(script, { window: view.window }) }),
    [view],
  )
  return <div data-testid={props.testID} />
}
