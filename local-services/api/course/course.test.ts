import { describe, expect, it } from 'vitest'
import { capabilityAdapters } from '@/course/model/capabilityAdapters'
import { assertCardRules } from '@/course/model/cardRules'
import { courseOutlinePath } from '@/course/model/courseOutline'
import { parseCourseRelease } from '@/course/model/courseRelease'
import { courseTracingImages } from '@/course/model/courseTracingImages'
import { parseCourseCatalog } from '@/course/model/parseCourseCatalog'
import { LANGUAGES } from '../../content/Content.ts'
import { sha256 } from '../../http/call.ts'
import { setUpLocalServices } from '../../testServices.ts'
import { publishedEdition } from './publishedCourse.ts'

const server = setUpLocalServices()
const LESSON = 'mivelo:lesson:cd4e09115f92d0a23645916ffd6b85a6:hello'

async function admitted() {
  const { control } = server.services
  const token = control.accessToken(await control.createAccount())
  const { json: release } = await server.ask('/v1/courses/release?contract=1&supportLanguage=en')
  const { json: grant } = await server.ask(`/v1/course-web/sessions/${LESSON}`, {
    token,
    method: 'POST',
  })
  return { token, release, grant, page: `/course/builds/${release.manifest.player.buildId}/` }
}

describe('the course', () => {
  it.each(LANGUAGES)('keeps the rules for cards and their authors in %s', (language) => {
    const { directory, lessons } = publishedEdition(language)
    parseCourseCatalog(directory, { schemaVersion: 1, lessons })
    const cards = lessons.flatMap((lesson) => lesson.cards)
    for (const card of cards) {
      expect(
        () => assertCardRules(card, courseTracingImages, { authoring: true }),
        card.id,
      ).not.toThrow()
    }
    const kinds = new Set(cards.map(({ activity }) => activity?.kind))
    expect([...kinds].sort()).toEqual(Object.keys(capabilityAdapters).sort())
  })

  it.each(LANGUAGES)('offers no option twice in %s', (language) => {
    for (const { id, activity } of publishedEdition(language).lessons.flatMap(
      ({ cards }) => cards,
    )) {
      if (activity?.kind !== 'choice') continue
      const contents = activity.options.map(({ content }) => JSON.stringify(content))
      expect(contents, id).toEqual([...new Set(contents)])
    }
  })

  it('folds the rows of kana between their reviews', () => {
    const { directory } = courseOutlinePath(publishedEdition('en').directory)
    const [kana] = directory.courses[0]!.levels
    expect(kana!.courseCount).toBe(38)
    expect(kana!.sections[1]!.nodes.slice(0, 3).map(({ title }) => title)).toEqual([
      'ア・カ・サ',
      'Review 1',
      'タ・ナ・ハ',
    ])
  })
})

describe('the course endpoints', () => {
  it('publish a release that the application accepts, with an entity tag', async () => {
    const response = await server.call('/v1/courses/release?contract=1')
    expect(parseCourseRelease(await response.json()).manifest.directory.courses[0]!.title).toBe(
      '日语',
    )
    const headers = { 'if-none-match': response.headers.get('etag')! }
    expect((await server.call('/v1/courses/release?contract=1', { headers })).status).toBe(304)
    expect(
      (await server.call('/v1/courses/release?contract=1&supportLanguage=en', { headers })).status,
    ).toBe(200)
  })

  it('give a package as its descriptor says, to those who are signed in', async () => {
    const { token, release } = await admitted()
    const { url, sha256: digest } = release.manifest.lessons[0].descriptor
    expect((await server.call(url)).status).toBe(401)
    expect(sha256(await (await server.call(url, { token })).text())).toBe(digest)
  })

  it('serve the page and what it loads only with a ticket', async () => {
    const { token, grant, page } = await admitted()
    const statusWith = async (path: string, headers: Record<string, string>) =>
      (await server.call(path, { headers })).status
    const forged = grant.ticket.replace(/^./, 'x')
    for (const path of [page, `${page}assets/fox-happy.png`, `/__preview__/lesson?id=${LESSON}`]) {
      expect(await statusWith(path, {})).toBe(401)
      expect(await statusWith(path, { 'x-mivelo-course-session': forged })).toBe(401)
      expect(
        await statusWith(path, { 'x-mivelo-course-session': token.replace(/^.*?\./, '') }),
      ).toBe(401)
      expect(await statusWith(path, { cookie: `__Secure-mivelo_course=${grant.ticket}` })).toBe(200)
    }
    expect(await statusWith(`${page}?warm=1`, { 'x-mivelo-course-session': grant.ticket })).toBe(
      204,
    )
  })

  it('let a ticket for a video be exchanged, but not prolonged', async () => {
    const { grant } = await admitted()
    const [clipId, { digest }] = Object.entries<{ digest: string }>(grant.playbackWindows)[0]!
    const { ticket, expiresAt } = grant.mediaPlayback[clipId]
    server.services.control.clock.advance(60_000)
    const { json } = await server.ask(`/v1/media/${digest}/playback?playback=${ticket}`, {
      method: 'POST',
    })
    expect(json.expiresAt).toBe(expiresAt)
    expect((await server.client.fetch(json.uri)).status).toBe(200)
  })
})
