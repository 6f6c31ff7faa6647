import { use, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { t, useTranslation } from '@/i18n/translator'
import { Image } from '@/platform/image'
import { BrandIcon } from '@/ui/BrandIcon'
import { Control } from '@/ui/Control'
import { Text } from '@/ui/Text'
import { useActiveTheme } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { profileHeaderLayout } from './profileHeaderLayout'
import { ProfileHeaderArt } from './scenery/ProfileHeaderArt'
import { useProfileScenery } from './scenery/useProfileScenery'

type ProfileHeaderProps = {
  active: boolean
  name: string
  avatarUrl?: string | null
  viewportHeight: number
  onSettings: () => void
}

const { extraTop, artBottomRatio, minArtBottom, maxArtBottom, skyOverscanRatio } =
  profileHeaderLayout

/** The learner in front of the landscape. Being part of the content, that scrolls at no cost. */
export function ProfileHeader(props: ProfileHeaderProps) {
  useTranslation()
  const { active, name, avatarUrl, viewportHeight, onSettings } = props
  const top = use(SafeAreaInsetsContext)?.top ?? 0
  const artBottom = useWindowDimensions().width * artBottomRatio
  const scenery = useProfileScenery(active)
  const dark = useActiveTheme() === 'dark'
  const [height, setHeight] = useState(0)
  return (
    <View
      className="items-center gap-2.5"
      style={{
        paddingTop: top + extraTop,
        paddingBottom: Math.min(maxArtBottom, Math.max(minArtBottom, artBottom)),
      }}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height || height)}
    >
      {height > 0 && (
        <ProfileHeaderArt
          scenery={scenery}
          dark={dark}
          height={height}
          skyOverscan={viewportHeight * skyOverscanRatio}
        />
      )}
      <Avatar name={name} url={avatarUrl} />
      <View className="max-w-4/5 rounded-full bg-canvas/90 px-4 py-1">
        <Text
          typography="title"
          weight="bold"
          role="heading"
          numberOfLines={1}
          adjustsFontSizeToFit
        >
          {name || t('学习者')}
        </Text>
      </View>
      <View className="absolute right-0 p-3" style={{ top: Math.max(0, top - 4) }}>
        <Control
          aria-label={t('设置')}
          onPress={onSettings}
          className="size-navigation-action items-center justify-center rounded-full bg-canvas/90"
        >
          <BrandIcon name="setting.gear" size={nativeVisualTokens.iconSize.ui} aria-hidden />
        </Control>
      </View>
    </View>
  )
}

function Avatar({ name, url }: { name: string; url?: string | null }) {
  const [initial] = name.trim() || t('学习者') // a whole character, also one of two code units
  return (
    <View
      aria-hidden
      className="size-[66px] items-center justify-center overflow-hidden rounded-full border-[1.5px] border-canvas bg-action-soft"
    >
      {url ? (
        <Image source={{ uri: url }} fit="cover" style={StyleSheet.absoluteFill} />
      ) : (
        <Text typography="heading" weight="bold" className="text-action-text uppercase">
          {initial}
        </Text>
      )}
    </View>
  )
}
