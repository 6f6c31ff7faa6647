// Packages the licences of typefaces, icons and pictures with the phone build, as `public` does for browsers.
const {
  createRunOncePlugin,
  IOSConfig,
  withDangerousMod,
  withXcodeProject,
} = require('expo/config-plugins')
const { copyFileSync, mkdirSync } = require('node:fs')
const { join, relative } = require('node:path')

const FILE = 'licenses.txt'

function withLicenses(config) {
  const withAndroid = withDangerousMod(config, [
    'android',
    (project) => {
      const { projectRoot, platformProjectRoot } = project.modRequest
      const assets = join(platformProjectRoot, 'app/src/main/assets')
      mkdirSync(assets, { recursive: true })
      copyFileSync(join(projectRoot, 'public', FILE), join(assets, FILE))
      return project
    },
  ])
  return withXcodeProject(withAndroid, (project) => {
    const { projectRoot, platformProjectRoot } = project.modRequest
    IOSConfig.XcodeUtils.addResourceFileToGroup({
      filepath: relative(platformProjectRoot, join(projectRoot, 'public', FILE)),
      groupName: 'Resources',
      project: project.modResults,
      isBuildFile: true,
    })
    return project
  })
}

module.exports = createRunOncePlugin(withLicenses, 'licenses')
