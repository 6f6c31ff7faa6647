import { t, useTranslation } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import { joinParts } from '../controls/joinParts'
import { LibraryList, type LibraryListNavigation } from './LibraryList'
import { useSavedClipList, useVocabularyList } from './useLibraryList'

type LibraryScreenProps = LibraryListNavigation & { spaceId: string }

export function VocabularyListScreen({ spaceId, ...navigation }: LibraryScreenProps) {
  useTranslation()
  return (
    <LibraryList
      {...navigation}
      title={t('个人词汇')}
      emptyText={t('还没有收藏词汇。')}
      list={useVocabularyList(spaceId)}
      rowOf={({ identityId, targetWord, reading, supportMeaning, sourceSentence }) => ({
        id: identityId,
        label: joinParts([targetWord, reading]),
        description: (
          <>
            {supportMeaning}
            {supportMeaning && sourceSentence ? '\n' : null}
            <Text typography="detail" language="ja" className="text-ink-tertiary">
              {sourceSentence}
            </Text>
          </>
        ),
      })}
    />
  )
}

export function SavedClipListScreen({ spaceId, ...navigation }: LibraryScreenProps) {
  useTranslation()
  return (
    <LibraryList
      {...navigation}
      title={t('Clip 收藏')}
      emptyText={t('还没有收藏 Clip。')}
      list={useSavedClipList(spaceId)}
      rowOf={({ clipId, targetText, supportTranslation }) => ({
        id: clipId,
        label: targetText,
        description: supportTranslation,
      })}
    />
  )
}
