import type { Links } from './contract'

export const openedLinks: string[] = []
/** Links that begin with one of these can't be opened. */
export const unknownSchemes = new Set<string>()

export const links: Links = {
  async open(url) {
    if ([...unknownSchemes].some((scheme) => url.startsWith(scheme))) {
      throw new Error('Nothing opens this link.')
    }
    openedLinks.push(url)
  },
}
