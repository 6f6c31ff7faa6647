/*
 * Joins the release query to the catalog derived from it, both following the interface language.
 */
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { releaseCatalog } from '@/course/model/courseRelease'
import { useInterfaceLanguage } from '@/i18n/translator'
import { courseReleaseQuery } from './courseReleaseQuery'

/** The newest release and its catalog, in the interface language. */
export function useCourseCatalog() {
  const language = useInterfaceLanguage()
  const release = useQuery(useMemo(() => courseReleaseQuery(language), [language]))
  // Data is undefined until a release has loaded, and the catalog is built from that too.
  const catalog = useMemo(() => releaseCatalog(release.data), [release.data])
  return { release, catalog }
}
