/*
 * Checks how a page's address is built: "en" adds no segment, while another language stands
 * between the site and the document.
 */
import { expect, it } from 'vitest'
import { supportDocumentUrl } from './supportDocuments'

it.each([
  { document: 'terms', language: 'en', url: 'https://site.test/terms' },
  {
    document: 'community/feedback',
    language: 'zh-Hant',
    url: 'https://site.test/zh-Hant/community/feedback',
  },
] as const)('finds "$document" in $language at $url', ({ document, language, url }) => {
  expect(supportDocumentUrl('https://site.test', document, language)).toBe(url)
})
