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

// Clerk's kit brings the browser's half of React along, for components that phones can't draw.
const resolve = config.resolver.resolveRequest
config.resolver.resolveRequest = (context, name, platform) => {
  if (platform !== 'web' && /^react-dom(\/|$)/.test(name)) return { type: 'empty' }
  return (resolve ?? context.resolveRequest)(context, name, platform)
}

module.exports = withUniwindConfig(config, {
  cssEntryFile: './src/global.css',
  dtsFile: './types/uniwind.d.ts',
})
