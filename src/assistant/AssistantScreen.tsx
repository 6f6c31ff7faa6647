import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import { FoxNote } from '@/ui/FoxNote'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { Text } from '@/ui/Text'
import type { AssistantContext } from './AssistantContext'

export type AssistantScreenProps = {
  /** Missing when the page was opened by its address. */
  context?: AssistantContext
  onBack: () => void
}

export function AssistantScreen({ context, onBack }: AssistantScreenProps) {
  useTranslation()
  return (
    <SettingsPage title={t('AI 助手')} backLabel={t('返回')} onBack={onBack}>
      {context && <Subject {...linesOf(context)} />}
      <FoxNote text={t('这个版本不包含与 AI 助手的对话。')}>
        <AppButton size="lg" onPress={onBack}>
          {t('继续学习')}
        </AppButton>
      </FoxNote>
    </SettingsPage>
  )
}

type Lines = { above?: string; main: string; meaning?: string; origin?: string }

function linesOf(context: AssistantContext): Lines {
  switch (context.kind) {
    case 'word': {
      const { headword, reading, gloss } = context
      return { above: reading === headword ? undefined : reading, main: headword, meaning: gloss }
    }
    case 'search_intent':
      return { main: context.query }
    case 'clip': {
      const { sourceTitle, episode } = context
      return {
        above: context.previousSentence,
        main: context.sentence,
        meaning: context.translation,
        origin: [sourceTitle, episode && `#${episode}`].filter(Boolean).join(' · '),
      }
    }
  }
}

function Subject({ above, main, meaning, origin }: Lines) {
  return (
    <View testID="assistant-subject" className="gap-1 rounded-2xl bg-canvas p-5">
      {!!above && (
        <Text typography="body" language="ja" className="text-ink-secondary">
          {above}
        </Text>
      )}
      <Text typography="subheading" weight="bold" language="ja" selectable>
        {main}
      </Text>
      {!!meaning && (
        <Text typography="body" className="mt-1 text-ink-secondary" selectable>
          {meaning}
        </Text>
      )}
      {!!origin && (
        <Text typography="footnote" className="mt-1 text-ink-secondary">
          {origin}
        </Text>
      )}
    </View>
  )
}
