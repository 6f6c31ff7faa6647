import { use, type ReactNode } from 'react'
import { Pressable, ScrollView, View } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { t, useTranslation } from '@/i18n/translator'
import { boxShadow } from '@/ui/boxShadow'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { lookupRoom, type LookupPlacement } from './lookupPlacement'

const { subtitleLookup } = nativeVisualTokens

type WordLookupSheetProps = LookupPlacement & { onClose: () => void; children: ReactNode }

/** Floats a word's card over the dimmed screen. */
export function WordLookupSheet({ onClose, children, ...placement }: WordLookupSheetProps) {
  useTranslation()
  const insets = use(SafeAreaInsetsContext) ?? { top: 0, bottom: 0 }
  const shadowInk = useThemeColor('shadow-ink')
  return (
    <View
      className="flex-1 bg-media-scrim"
      style={[lookupRoom(placement, insets), { paddingHorizontal: subtitleLookup.floatSideInset }]}
    >
      <Pressable
        role="button"
        aria-label={t('关闭查词面板')}
        tabIndex={-1}
        onPress={() => onClose()}
        className="absolute inset-0"
      />
      <View
        className="w-full shrink overflow-hidden rounded-sheet bg-sheet"
        style={{ boxShadow: boxShadow(shadowInk, subtitleLookup) }}
      >
        {/* On a small phone the room under a subtitle may be too low for the whole card. */}
        <ScrollView bounces={false} showsVerticalScrollIndicator={false}>
          {children}
        </ScrollView>
      </View>
    </View>
  )
}
