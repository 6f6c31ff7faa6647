/*
 * Checks the SQL built in `replicaViews` against an opened database: the language expression has
 * to agree with the function in code, and the view has to show or hide a cached clip for the right
 * reason. The language options are set back to an empty list after each test, and the view is
 * created after the first test, since its text fixes the languages on offer at that moment. The
 * clip cases share one view and its tables.
 */
import { afterAll, afterEach, beforeAll, describe, expect, it } from 'vitest'
import { registerLanguageOptions } from '@/i18n/languages'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from '@/platform/sql/contract'
import {
  effectiveSupportLanguage,
  effectiveSupportLanguageSql,
  readableMaterialsView,
} from './replicaViews'
import { appSyncSchema } from './schema'

let database: SqlDatabase
beforeAll(async () => {
  database = await sql.openDatabase({ fileName: 'views.db', schema: appSyncSchema })
})
afterAll(() => database.close())
afterEach(() => registerLanguageOptions([]))

it('finds the same language in SQL as in code', async () => {
  const check = async () => {
    // `EN-gb` works because LIKE ignores case in ASCII letters. `zh-TWx` lacks the hyphen that
    // `zh-TW-%` asks for, so it falls through to the plain `zh` family.
    const tags = [
      'en',
      'EN-gb',
      'zh-CN',
      'zh',
      'zh-Hans-TW',
      'zh-TW',
      'zh-hk-x',
      'zh-Hant',
      'zh-TWx',
    ]
    // `eng` belongs to no family, and NULL makes no condition true, so both end in the ELSE
    // branch.
    for (const tag of [...tags, 'ko', 'ko-KR', 'ja', 'eng', '', null]) {
      const row = await database.get<{ language: string }>(
        `SELECT ${effectiveSupportLanguageSql('tag')} AS language FROM (SELECT ? AS tag)`,
        [tag],
      )
      expect(row.language, `${tag}`).toBe(effectiveSupportLanguage(tag))
    }
  }
  await check()
  registerLanguageOptions([{ languageTag: 'ko', displayName: '한국어' }])
  // Without this, the second round could pass with both sides falling back to the default
  // language.
  expect(effectiveSupportLanguage('ko')).toBe('ko')
  await check()
})

describe('a cached clip', () => {
  beforeAll(async () => {
    await database.execute("INSERT INTO learning_spaces (id, user_id) VALUES ('space', 'me')")
    await database.execute(
      "INSERT INTO account_preferences (id, user_id, support_language) VALUES ('me', 'me', 'zh-TW')",
    )
    await database.execute(readableMaterialsView())
  })

  // The stored preference is `zh-TW` and the clip says `zh-Hant`, so the readable cases also
  // depend on the view mapping one to the other.
  const material = { transcript: { supportLanguage: 'zh-Hant' }, resourceVersions: { clip: 2 } }
  it.each([
    { why: 'nothing newer is known', readable: true },
    { why: 'another resource has changed', known: { poster: 9 }, readable: true },
    { why: 'it is the newest version', known: { clip: 2 }, readable: true },
    { why: 'a newer version exists', known: { clip: 10 }, readable: false },
    { why: 'it was taken down', known: {}, available: 0, readable: false },
    { why: 'it is in another language', language: 'en', readable: false },
    { why: 'its versions are unknown', versions: null, readable: false },
    { why: 'it was reported in another space', reported: true, readable: false },
    { why: 'its space is gone', space: 'other', readable: false },
  ])('is readable: $readable, when $why', async (row) => {
    // The reason doubles as the clip's id, which keeps the rows of the cases apart.
    const clip = row.why
    const content = {
      transcript: { supportLanguage: row.language ?? material.transcript.supportLanguage },
      resourceVersions: row.versions === null ? null : material.resourceVersions,
    }
    // The space `other` has no row in `learning_spaces`, so the inner join drops that clip.
    await database.execute(
      'INSERT INTO cache_space_clip_materials (id, clip_id, space_id, material) VALUES (?, ?, ?, ?)',
      [clip, clip, row.space ?? 'space', JSON.stringify(content)],
    )
    // Without a row here the clip counts as available. Known version 10 against held version 2 has
    // to be compared as numbers, since as text 10 sorts before 2.
    if (row.known) {
      await database.execute(
        'INSERT INTO local_clip_versions (id, available, resources) VALUES (?, ?, ?)',
        [clip, row.available ?? 1, JSON.stringify(row.known)],
      )
    }
    // The report names a different space because the view matches reports by clip alone.
    if (row.reported) {
      await database.execute(
        "INSERT INTO clip_quality_reports (id, clip_id, space_id) VALUES (?, ?, 'elsewhere')",
        [clip, clip],
      )
    }
    const found = await database.getAll(
      'SELECT id FROM readable_clip_materials WHERE clip_id = ?',
      [clip],
    )
    expect(found).toHaveLength(row.readable ? 1 : 0)
  })
})
