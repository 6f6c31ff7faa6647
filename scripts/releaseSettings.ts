import type { BuildSettings } from './build.ts'

const NEEDED = ['API_BASE_URL', 'MEDIA_WORKER_BASE_URL', 'COURSE_WEB_URL', 'CLERK_PUBLISHABLE_KEY']
const OPTIONAL = ['SUPPORT_SITE_URL', 'MONITORING_DSN', 'ANALYTICS_ENDPOINT', 'ANALYTICS_KEY']

/** The services of a browser build that is given to learners, and what is wrong with them. */
export function readReleaseSettings(environment: Readonly<Record<string, string | undefined>>) {
  const settings: Record<string, string> = {}
  const faults: string[] = []
  for (const name of [...NEEDED, ...OPTIONAL]) {
    const value = environment[`EXPO_PUBLIC_${name}`]?.trim()
    if (!value) {
      if (NEEDED.includes(name)) faults.push(`EXPO_PUBLIC_${name} is missing.`)
    } else if (!name.endsWith('_KEY') && URL.parse(value)?.protocol !== 'https:') {
      faults.push(`EXPO_PUBLIC_${name} is no https address.`)
    } else settings[name] = value
  }
  return { settings: settings as BuildSettings, faults }
}
