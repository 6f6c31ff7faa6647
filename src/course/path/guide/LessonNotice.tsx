/*
 * Turns the state of a lesson into one line of text, announced politely when it changes. Only
 * `error` gets a retry button, so `onRetry` is never called for the other kinds.
 */
import { Pressable, View } from 'react-native'
import { t } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import type { GuideLessonState } from './ChapterGuideProps'

type Kind = GuideLessonState['kind']

/**
 * Functions, not strings, so each text is translated when it is drawn and not once when the module
 * loads. The `Record` type makes the compiler ask for a text when a new kind is added.
 */
const NOTICES: Record<Kind, () => string> = {
  ready: () => t('本节包含练习和复习。'),
  loading: () => t('正在加载…'),
  error: () => t('学习内容加载失败。'),
  pending: () => t('课程待制作'),
  signIn: () => t('登录后查看学习内容'),
}

/** Stands where a lesson has no phrases to show. */
export function LessonNotice({ kind, onRetry }: { kind: Kind; onRetry: () => void }) {
  return (
    <View className="flex-row items-center gap-3 px-1">
      <Text typography="detail" aria-live="polite" className="shrink text-ink-secondary">
        {NOTICES[kind]()}
      </Text>
      {kind === 'error' && (
        <Pressable
          role="button"
          onPress={onRetry}
          className="min-h-navigation-action justify-center active:opacity-50"
        >
          <Text typography="detail" weight="semibold" className="text-action">
            {t('重试')}
          </Text>
        </Pressable>
      )}
    </View>
  )
}
