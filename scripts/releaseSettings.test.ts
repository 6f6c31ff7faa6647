import { expect, it } from 'vitest'
import { readReleaseSettings } from './releaseSettings.ts'

const needed = {
  EXPO_PUBLIC_API_BASE_URL: 'https://api.pelto.test',
  EXPO_PUBLIC_MEDIA_WORKER_BASE_URL: 'https://media.pelto.test',
  EXPO_PUBLIC_COURSE_WEB_URL: 'https://lessons.pelto.test/course/',
  EXPO_PUBLIC_CLERK_PUBLISHABLE_KEY: 'pk_live_key',
}

it('takes what is set, and names each setting that is missing or no https address', () => {
  expect(readReleaseSettings({ ...needed, EXPO_PUBLIC_ANALYTICS_KEY: '' })).toEqual({
    settings: {
      API_BASE_URL: 'https://api.pelto.test',
      MEDIA_WORKER_BASE_URL: 'https://media.pelto.test',
      COURSE_WEB_URL: 'https://lessons.pelto.test/course/',
      CLERK_PUBLISHABLE_KEY: 'pk_live_key',
    },
    faults: [],
  })
  const { faults } = readReleaseSettings({
    ...needed,
    EXPO_PUBLIC_API_BASE_URL: 'http://api.pelto.test',
    EXPO_PUBLIC_COURSE_WEB_URL: ' ',
    EXPO_PUBLIC_SUPPORT_SITE_URL: 'www.pelto.test',
  })
  expect(faults).toEqual([
    'EXPO_PUBLIC_API_BASE_URL is no https address.',
    'EXPO_PUBLIC_COURSE_WEB_URL is missing.',
    'EXPO_PUBLIC_SUPPORT_SITE_URL is no https address.',
  ])
})
