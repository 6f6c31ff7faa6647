// Packages the sync engine's part of SQLite with the phone build: on npm it exists for desktops and
// browsers only. The engine's scripts refuse other versions, so it moves together with them.
const {
  CodeGenerator,
  createRunOncePlugin,
  withAppBuildGradle,
  withPodfile,
} = require('expo/config-plugins')

const VERSION = '0.5.3'

/** Adds a line below the one that matches, also where an earlier run has done so. */
function addBelow(anchor, newSrc, comment) {
  return (config) => {
    const { contents } = CodeGenerator.mergeContents({
      src: config.modResults.contents,
      newSrc,
      tag: 'sync-engine',
      anchor,
      offset: 1,
      comment,
    })
    config.modResults.contents = contents
    return config
  }
}

function withSyncEngine(config) {
  const library = `    implementation("com.powersync:powersync-sqlite-core:${VERSION}")`
  const pod = `  pod 'powersync-sqlite-core', '${VERSION}'`
  return withPodfile(
    withAppBuildGradle(config, addBelow(/^dependencies \{/, library, '//')),
    addBelow(/^ +use_expo_modules!/, pod, '#'),
  )
}

module.exports = createRunOncePlugin(withSyncEngine, 'sync-engine')
