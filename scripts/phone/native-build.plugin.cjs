// Settings of the native projects themselves, without which a build of these packages ends early.
const {
  createRunOncePlugin,
  withGradleProperties,
  withPodfileProperties,
} = require('expo/config-plugins')

/** A release runs out of memory with the limits that a new project has. */
const GRADLE_MEMORY = {
  type: 'property',
  key: 'org.gradle.jvmargs',
  value: '-Xmx4096m -XX:MaxMetaspaceSize=1024m',
}

function withNativeBuild(config) {
  const withMemory = withGradleProperties(config, (project) => {
    const others = project.modResults.filter(({ key }) => key !== GRADLE_MEMORY.key)
    project.modResults = [...others, GRADLE_MEMORY]
    return project
  })
  return withPodfileProperties(withMemory, (project) => {
    // op-sqlite brings an SQLite of its own. Beside the system's, which expo-updates would take, Xcode
    // refuses its "redefinition".
    project.modResults['expo.updates.useThirdPartySQLitePod'] = 'true'
    return project
  })
}

module.exports = createRunOncePlugin(withNativeBuild, 'native-build')
