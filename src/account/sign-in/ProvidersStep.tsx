import { useState } from 'react'
import { Pressable, ScrollView, View } from 'react-native'
import { t, useInterfaceLanguage } from '@/i18n/translator'
import { FieldError } from '@/ui/notices/notices'
import { pressOpacity } from '@/ui/pressFeedback'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { Text } from '@/ui/Text'
import type { SignIn } from '@/account/useSignIn'
import { AuthenticationPanel } from './AuthenticationPanel'
import { authenticationStyles } from './authenticationStyles'
import { ProviderOption } from './ProviderOption'
import { RoundButton } from './RoundButton'

/** The first step: by what means, and as whom. */
export function ProvidersStep({ signIn, canClose }: { signIn: SignIn; canClose: boolean }) {
  const language = useInterfaceLanguage()
  const [scrollOffset, setScrollOffset] = useState(0)
  const { mode, busy, error } = signIn
  const isSignIn = mode === 'signIn'
  const options = { language, disabled: busy }
  return (
    <SafeAreaView edges={['top']} className="flex-1">
      <AuthenticationPanel
        onClose={canClose ? signIn.goBack : undefined}
        disabled={busy}
        scrollOffset={scrollOffset}
      >
        <SafeAreaView edges={['bottom']} className="flex-1">
          <View className="flex-row justify-between px-4 pt-3">
            <RoundButton
              icon="status.help"
              label={t('帮助')}
              disabled={busy}
              onPress={() => void signIn.openDocument('help')}
            />
            {canClose && (
              <RoundButton
                icon="nav.close"
                label={t('关闭')}
                disabled={busy}
                onPress={signIn.goBack}
              />
            )}
          </View>
          <ScrollView
            className="flex-1"
            contentContainerClassName="grow px-6 pb-5 pt-4"
            keyboardShouldPersistTaps="handled"
            scrollEventThrottle={16}
            // Only its sign counts, and every new number would draw the whole sheet again.
            onScroll={({ nativeEvent }) => setScrollOffset(Math.sign(nativeEvent.contentOffset.y))}
          >
            <Text
              typography="heading"
              weight="bold"
              role="heading"
              language={language}
              className="mb-8 text-center tracking-[0px]"
            >
              {isSignIn ? t('登录 mivelo') : t('注册 mivelo')}
            </Text>
            <ProviderOption
              {...options}
              provider="email"
              label={isSignIn ? t('使用邮箱或用户名') : t('使用邮箱')}
              onPress={signIn.chooseEmail}
            />
            <ProviderOption
              {...options}
              provider="google"
              label={t('使用 Google 继续')}
              onPress={() => void signIn.chooseProvider('google')}
            />
            <ProviderOption
              {...options}
              provider="apple"
              label={t('使用 Apple 继续')}
              onPress={() => void signIn.chooseProvider('apple')}
            />
            {error && <FieldError className="mt-1">{error}</FieldError>}
            <View className="grow" />
            <LegalLine signIn={signIn} language={language} />
          </ScrollView>
          <Pressable
            role="button"
            aria-label={isSignIn ? t('注册') : t('登录')}
            aria-disabled={busy}
            disabled={busy}
            onPress={signIn.switchMode}
            className={authenticationStyles.modeSwitch}
            style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
          >
            <Text typography="body" language={language}>
              {isSignIn ? t('还没有账号？') : t('已有账号？')}{' '}
              <Text
                typography="body"
                weight="bold"
                language={language}
                className="text-action-text"
              >
                {isSignIn ? t('注册') : t('登录')}
              </Text>
            </Text>
          </Pressable>
        </SafeAreaView>
      </AuthenticationPanel>
    </SafeAreaView>
  )
}

function LegalLine({ signIn, language }: { signIn: SignIn; language: string }) {
  const link = (label: string, document: 'terms' | 'privacy') => (
    <Text
      typography="caption"
      weight="medium"
      role="link"
      className="web:whitespace-nowrap"
      language={language}
      onPress={() => void signIn.openDocument(document)}
    >
      {label}
    </Text>
  )
  return (
    <Text typography="caption" language={language} className="mt-6 text-center text-ink-tertiary">
      {t('继续即表示你同意 mivelo 的')}
      {link(t('服务条款'), 'terms')}
      {t('，并确认已阅读')}
      {link(t('隐私政策'), 'privacy')}
      {t('。')}
    </Text>
  )
}
