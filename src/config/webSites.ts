/** The product's own pages: help, terms and the like. Set for each build, without a slash at the end. */
export const supportSiteBaseUrl = process.env.EXPO_PUBLIC_SUPPORT_SITE_URL?.replace(/\/$/, '')

export const appleSupportBaseUrl = 'https://support.apple.com'

/** Where lessons are run: an https address with the path "/course/". Set for each build. */
export const courseWebBaseUrl = process.env.EXPO_PUBLIC_COURSE_WEB_URL
