import { useImperativeHandle, useRef } from 'react'
import { StyleSheet } from 'react-native'
import { WebView as SystemWebView } from 'react-native-webview'
import type { WebView as Contract } from './contract'

export const WebView: Contract = ({
  ref,
  source,
  documentScript,
  transparent,
  label,
  testID,
  ...host
}) => {
  const view = useRef<SystemWebView<object>>(null)
  useImperativeHandle(
    ref,
    () => ({ inject: (script) => view.current?.injectJavaScript(script) }),
    [],
  )
  return (
    <SystemWebView<object>
      ref={view}
      testID={testID}
      accessibilityLabel={label}
      source={source}
      style={transparent && styles.transparent}
      // What this list refuses, the library opens in the system's browser. The veto lets nothing out.
      originWhitelist={ANY_ORIGIN}
      onShouldStartLoadWithRequest={({ url }) => host.allowsNavigation(url)}
      injectedJavaScriptBeforeContentLoaded={documentScript}
      injectedJavaScript={documentScript}
      javaScriptEnabled
      incognito
      cacheEnabled={false}
      sharedCookiesEnabled={false}
      thirdPartyCookiesEnabled={false}
      mediaPlaybackRequiresUserAction={false}
      allowsInlineMediaPlayback
      allowsFullscreenVideo={false}
      allowsPictureInPictureMediaPlayback={false}
      setSupportMultipleWindows={false}
      setBuiltInZoomControls={false}
      setDisplayZoomControls={false}
      textZoom={100}
      automaticallyAdjustContentInsets={false}
      contentInsetAdjustmentBehavior="never"
      // The library lets any page talk to the application, and Android opens one that nobody has vetoed
      // within a quarter of a second.
      onMessage={({ nativeEvent: { url, data } }) => {
        if (`${url}/`.startsWith(`${new URL(source.uri).origin}/`)) host.onMessage(data)
      }}
      onLoadStart={({ nativeEvent: { url } }) => {
        if (!/^https?:/.test(url) || host.allowsNavigation(url)) host.onLoadStart?.()
        else host.onLoadError?.({ description: 'The page led to another one.' })
      }}
      onError={({ nativeEvent }) => host.onLoadError?.(nativeEvent)}
      onHttpError={({ nativeEvent }) => host.onHttpError?.(nativeEvent)}
      onContentProcessDidTerminate={() => host.onProcessTerminated?.()}
      onRenderProcessGone={({ nativeEvent }) => {
        host.onRenderProcessGone?.(nativeEvent)
        return true // handled: the application goes on
      }}
    />
  )
}

const ANY_ORIGIN = ['*']
const styles = StyleSheet.create({ transparent: { backgroundColor: 'transparent' } })
