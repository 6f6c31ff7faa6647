// Finds modules of `src` that nothing leads to from the routes, the services or the tools.
import { readdirSync, readFileSync } from 'node:fs'
import { join, posix } from 'node:path'

/**
 * Promised to whoever builds on these rooms, tested and drawn in the gallery, but not called yet.
 * Everything else that nothing reaches is dead code.
 */
const PROMISED = [
  'course/model/derivedCards.ts',
  'course/player/text-feed/TextFeedController.tsx',
  'course/player/text-feed/useTextFeed.ts',
  'dictionary/store/studyPackage.ts',
  'feed/controls/ClipAction.tsx',
  'feed/recall/ladder/ChargingRing.tsx',
  'feed/recall/ladder/promotions.tsx',
  'lib/settings/accountSettingFields.ts',
  'lib/settings/fieldImport.ts',
  'media/cache/localPoster.ts',
  'onboarding/art/LiveCelebrationOverlay.tsx',
  'onboarding/art/PlanEnsembleStage.tsx',
  'onboarding/art/StreakFireStage.tsx',
  'onboarding/icons/GoalPaceIcon.tsx',
  'onboarding/icons/LanguageFlag.tsx',
  'onboarding/icons/MotivationIcon.tsx',
  'platform/blur/contract.ts',
  'platform/blur/index.tsx',
  'platform/blur/index.web.tsx',
  'profile/streak/StreakCard.tsx',
  'ui/ChoiceCard.tsx',
  'ui/Page.tsx',
  'ui/StepHeader.tsx',
]

const FOLDERS = ['src', 'local-services', 'scripts', 'bench', 'e2e']
const TEST_ONLY = /\.(test|fixture|states|sample)\.tsx?$/
const IMPORT = /(?:\bfrom|\bimport|\brequire|\bnew URL)\s*\(?\s*'([@.][^']+)'/g
const VARIANTS = ['', '/index'].flatMap((end) =>
  ['', '.web', '.native', '.ios', '.android'].flatMap((target) => [
    `${end}${target}.ts`,
    `${end}${target}.tsx`,
  ]),
)

/** The paths below `src` of what no start leads to, given the code of each file by its path. */
export function unreachedFiles(sources: ReadonlyMap<string, string>): string[] {
  const isStart = (file: string) =>
    !file.startsWith('src/') || /^src\/(routes\/|platform\/entry)|\.node\.tsx?$/.test(file)
  const reached = new Set([...sources.keys()].filter(isStart))
  for (const file of reached) {
    for (const [, path] of sources.get(file)!.matchAll(IMPORT)) {
      const to = path!.startsWith('@/')
        ? `src/${path!.slice(2)}`
        : posix.join(posix.dirname(file), path!)
      for (const name of ['', ...VARIANTS]) if (sources.has(to + name)) reached.add(to + name)
    }
  }
  return [...sources.keys()].filter((file) => !reached.has(file)).map((file) => file.slice(4))
}

if (import.meta.main) {
  const root = join(import.meta.dirname, '..')
  const files = FOLDERS.flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' }).map(
      (file) => `${folder}/${file.replaceAll('\\', '/')}`,
    ),
  ).filter((file) => /\.tsx?$/.test(file) && !TEST_ONLY.test(file))
  const unreached = unreachedFiles(
    new Map(files.map((file) => [file, readFileSync(join(root, file), 'utf8')])),
  )
  const problems = [
    ...unreached
      .filter((file) => !PROMISED.includes(file))
      .map((file) => `Nothing leads to src/${file}`),
    ...PROMISED.filter((file) => !unreached.includes(file)).map(
      (file) => `src/${file} is in use, or gone: take it off the list in check-reach.ts`,
    ),
  ]
  for (const problem of problems) console.error(problem)
  if (problems.length > 0) process.exitCode = 1
}
