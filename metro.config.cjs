const { getDefaultConfig } = require('expo/metro-config')
const { withUniwindConfig } = require('uniwind/metro')

const config = getDefaultConfig(__dirname)

// Vector animations are packaged as files, and so is the browser's runtime for them.
config.resolver.assetExts.push('riv', 'wasm')
// Tests and the servers of `npm start` stand beside the application's code and never belong to it.
config.resolver.blockList = [
  ...[config.resolver.blockList ?? []].flat(),
  /\/src\/.*\.test\.tsx?$/,
  new RegExp(`^${__dirname}/(local-services|dist|e2e|bench)/`),
]

// What every text and every style of a page goes through, and the packages do anew each time.
const QUICKER = /^(?:\.|uniwind\/components)\/(isLocaleRTL|createOrderedCSSStyleSheet)$/

// Clerk's kit brings the browser's half of React along, for components that phones can't draw.
const resolve = config.resolver.resolveRequest
config.resolver.resolveRequest = (context, name, platform) => {
  if (platform !== 'web' && /^react-dom(\/|$)/.test(name)) return { type: 'empty' }
  const quicker = platform === 'web' && QUICKER.exec(name)?.[1]
  if (quicker && !context.originModulePath.startsWith(`${__dirname}/scripts/`))
    return { type: 'sourceFile', filePath: `${__dirname}/scripts/browser/${quicker}.ts` }
  const found = (resolve ?? context.resolveRequest)(context, name, platform)
  return process.env.EXPO_PUBLIC_PHONE_PLAYER ? forPhonePlayer(context, name, found) : found
}

/** Puts the phone's player into a build for the browser, where it can be tried without a phone. */
function forPhonePlayer({ originModulePath }, name, found) {
  const standIn = `${__dirname}/scripts/phone/expoVideo.ts`
  if (name === 'expo-video' && originModulePath !== standIn)
    return { type: 'sourceFile', filePath: standIn }
  const folders =
    /\/src\/platform\/(feed-pager|clip-(surface|press-surface|preparation)|text-measure)\/index\.web\./
  if (!folders.test(found.filePath)) return found
  return { ...found, filePath: found.filePath.replace('index.web.', 'index.') }
}

module.exports = withUniwindConfig(config, {
  cssEntryFile: './src/global.css',
  dtsFile: './types/uniwind.d.ts',
})
