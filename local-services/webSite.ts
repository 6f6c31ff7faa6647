import { webSitePage } from './auth/pages.ts'
import { route } from './http/router.ts'

/** The help, terms and community pages that the application opens, with or without a language before them. */
export const webSiteRoutes = ['/site/:a', '/site/:a/:b', '/site/:a/:b/:c'].map((path) =>
  route('GET', path, ({ params }) => webSitePage(Object.values(params).join('/'))),
)
