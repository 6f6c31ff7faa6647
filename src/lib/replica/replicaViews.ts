import {
  AVAILABLE_INTERFACE_LANGUAGES,
  DEFAULT_UI_LANGUAGE,
  resolveInterfaceLanguage,
} from '@/i18n/languages'

/** The language in which a learner with this stored preference gets translations. */
export const effectiveSupportLanguage: (languageTag?: string | null) => string =
  resolveInterfaceLanguage

// Beginnings of tags that stand for another tag, the longer ones first.
const TAG_FAMILIES = ['en', 'zh-Hant', 'zh-TW', 'zh-HK', 'zh-MO', 'zh']

/** `effectiveSupportLanguage` of a column, with the languages that are on offer at this moment. */
export function effectiveSupportLanguageSql(column: string): string {
  const available = AVAILABLE_INTERFACE_LANGUAGES.map(({ languageTag }) => `'${languageTag}'`)
  const families = TAG_FAMILIES.map(
    (tag) =>
      `WHEN ${column} LIKE '${tag}' OR ${column} LIKE '${tag}-%' THEN '${effectiveSupportLanguage(tag)}'`,
  )
  return `(CASE WHEN ${column} IN (${available.join(',')}) THEN ${column} ${families.join(' ')} ELSE '${DEFAULT_UI_LANGUAGE}' END)`
}

/**
 * The cached clips that may be shown: in the learner's language, still available, not reported, and
 * no older than what the server has announced. The statement changes with the languages on offer.
 */
export function readableMaterialsView(): string {
  return `
CREATE VIEW readable_clip_materials AS
SELECT materials.*
FROM cache_space_clip_materials AS materials
JOIN learning_spaces AS spaces ON spaces.id = materials.space_id
JOIN account_preferences AS preferences ON preferences.user_id = spaces.user_id
LEFT JOIN local_clip_versions AS versions ON versions.id = materials.clip_id
WHERE coalesce(versions.available, 1) = 1
  AND json_extract(materials.material, '$.transcript.supportLanguage')
    = ${effectiveSupportLanguageSql('preferences.support_language')}
  AND json_type(materials.material, '$.resourceVersions') = 'object'
  AND NOT EXISTS (
    SELECT 1
    FROM json_each(materials.material, '$.resourceVersions') AS held
    JOIN json_each(coalesce(versions.resources, '{}')) AS known ON known.key = held.key
    WHERE CAST(held.value AS INTEGER) < CAST(known.value AS INTEGER)
  )
  AND NOT EXISTS (
    SELECT 1 FROM clip_quality_reports AS reports WHERE reports.clip_id = materials.clip_id
  )`.trim()
}
