import type { PublicContentCatalog } from './contentCatalog'

const JLPT_BOOKS = {
  N5: 'b38fc9fb-308d-5868-a26e-022fb27d5030',
  N4: '28566adb-dfd8-5598-99f7-1e9c116f56d7',
  N3: 'aaf987c6-e72a-5ae5-850d-e0db9baa5ab2',
  N2: '10bbf0ee-e1bf-5e9a-a4d1-d514c91d02cc',
  N1: '748007a8-37c2-514a-9cef-5f473569b76d',
}

/** The books of a new installation, until the server has been heard. */
export const defaultCatalog: PublicContentCatalog = {
  packages: [],
  resources: [],
  tables: { cache_wordbooks: Object.entries(JLPT_BOOKS).map(([level, id]) => jlptBook(level, id)) },
}

function jlptBook(level: string, id: string) {
  const simplified = { title: `${level} 重点词汇`, description: `日语 JLPT ${level} 重点词汇。` }
  return {
    id,
    language_tag: 'ja',
    wordbook_key: `ja-jlpt-${level.toLowerCase()}`,
    ...simplified,
    translations: {
      'zh-CN': simplified,
      'zh-Hant': { title: `${level} 重點詞彙`, description: `日語 JLPT ${level} 重點詞彙。` },
      en: {
        title: `JLPT ${level} Core`,
        description: `Essential Japanese JLPT ${level} vocabulary.`,
      },
    },
    artwork_url: null,
    created_at: null,
  }
}
