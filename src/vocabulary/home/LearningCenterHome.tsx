import { useState, type ReactElement } from 'react'
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { EmptyPanel } from '@/ui/EmptyPanel'
import { GuestPanel } from '@/ui/GuestPanel'
import { InlineNotice } from '@/ui/notices/notices'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { retryAction } from '../controls/retryAction'
import type { LearningCenterHomeProps } from './LearningCenterHomeProps'
import { SearchHeader } from './SearchHeader'
import { SearchResults } from './SearchResults'
import { StudyHomeHeader } from './StudyHomeHeader'
import { VocabularyList } from './VocabularyList'

/** The learner's words by how well they are known, and the search of the dictionary. */
export function LearningCenterHome(given: LearningCenterHomeProps) {
  useTranslation()
  const props = given.guest ? forGuest(given) : given
  const { active = true, globalSearch = false, tab, pages, error } = props
  const openRow = useOpenRow(`${active}/${globalSearch}/${tab}`)
  const list = {
    ...openRow,
    rows: props,
    screenError: error,
    animate: active,
    empty: emptyState(props),
  }
  return (
    <SafeAreaView edges={['left', 'right']} className="flex-1 bg-sheet">
      {globalSearch ? <SearchHeader {...props} /> : <StudyHomeHeader {...props} />}
      {error ? (
        <InlineNotice className="mx-page mt-3" action={retryAction(props.onRetry)}>
          {error}
        </InlineNotice>
      ) : null}
      <View className="flex-1">
        {pages?.map((page) => (
          <VocabularyList
            {...list}
            key={page.key}
            name={page.key}
            page={page}
            isShown={!globalSearch && page.key === tab}
          />
        ))}
        {globalSearch ? (
          <SearchResults {...list} page={props} header={props.searchHeader} />
        ) : (
          !pages && <VocabularyList {...list} key={tab} name={tab} page={props} isShown />
        )}
      </View>
    </SafeAreaView>
  )
}

function forGuest(props: LearningCenterHomeProps): LearningCenterHomeProps {
  const ask = () => props.onRequireAccount?.()
  return {
    ...props,
    onSearch: props.globalSearch ? props.onSearch : ask,
    onFilters: props.onFilters && ask,
    onManage: ask,
    onMastery: ask,
    onWord: ask,
    onPlay: ask,
  }
}

function emptyState(props: LearningCenterHomeProps): ReactElement | undefined {
  const { guest, globalSearch, hideSearchEmpty, query = '', filterLabels = [] } = props
  if (globalSearch && hideSearchEmpty) return undefined
  if (guest) return <GuestPanel onSignIn={props.onRequireAccount} />
  if (globalSearch && query.trim() === '') {
    return <EmptyPanel message={t('输入日语、假名或中文查词')} />
  }
  const isNarrowed = query !== '' || filterLabels.length > 0
  return <EmptyPanel message={isNarrowed ? t('没有符合条件的词条') : t('这里还没有词')} />
}

/** One row at most has its panel open, and none after the view has changed. */
function useOpenRow(view: string) {
  const [open, setOpen] = useState({ view, id: null as string | null })
  if (open.view !== view) setOpen({ view, id: null })
  return {
    openRowId: open.id,
    onRowOpen: (id: string, isOpen: boolean) =>
      setOpen((now) => (isOpen || now.id === id ? { view, id: isOpen ? id : null } : now)),
  }
}
