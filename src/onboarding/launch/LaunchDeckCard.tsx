import { memo } from 'react'
import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import { FilmCardVideoWindow } from '@/onboarding/shared/FilmCardVideoWindow'
import { SoundToggle } from '@/onboarding/shared/SoundToggle'
import { cn } from '@/ui/classNames'
import { toggledState } from '@/ui/pressFeedback'
import { Text, TextScaleContext } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { editorialAccent } from '@/onboarding/shared/editorialFont'
import { EditorialBrushUnderline } from './inkMarks'
import type { CardVoices } from './launchDeckSlots'
import type { LaunchGeometry } from './launchGeometry'
import { LaunchSubtitleFace } from './LaunchSubtitleFace'
import type { LaunchShowcaseClip, LaunchShowcaseEntry } from './showcase'

export type LaunchDeckCardProps = CardVoices & {
  entry: LaunchShowcaseEntry
  geometry: LaunchGeometry
  /** Another one starts the clip again. */
  slotKey: string
  locale: string
  muted: boolean
  replayNonce: number
  /** Only this one plays, and can be pressed. */
  isFront: boolean
  onPressCard: () => void
  onSetScene: (voice: number) => void
  onToggleMuted: () => void
}

const LONG_WORD = 5
const SOUND_OFFER = { text: '听原声', label: '开启日语原声' }

/** A word, the clip of one of its voices, and its sentence. */
export const LaunchDeckCard = memo(function LaunchDeckCard(props: LaunchDeckCardProps) {
  const { cardWidth, cardHeight, tier3Height } = props.geometry
  return (
    <View
      className={cn(
        'overflow-hidden rounded-sheet border-[0.5px] bg-canvas',
        props.isFront ? 'border-card-rim shadow-float' : 'border-rule shadow-card',
      )}
      style={{ width: cardWidth, height: cardHeight }}
    >
      <TextScaleContext value={1}>
        <WordBand {...props} />
        <MediaWindow {...props} />
        <View className="justify-center gap-2" style={{ height: tier3Height }}>
          <VoiceDots {...props} />
          <VoiceStrip {...props} height={42}>
            {(clip) => (
              <LaunchSubtitleFace clip={clip} locale={props.locale} cardWidth={cardWidth} />
            )}
          </VoiceStrip>
        </View>
      </TextScaleContext>
    </View>
  )
})

function WordBand(props: LaunchDeckCardProps) {
  const { entry, locale, isFront, geometry } = props
  return (
    <View className="items-center justify-center" style={{ height: geometry.tier1Height }}>
      <VoiceStrip {...props} height={17}>
        {({ glossEn, glossZh }) => (
          <Text
            typography="caption"
            weight="semibold"
            numberOfLines={1}
            className="px-4 text-center leading-4 text-ink-secondary"
            style={editorialAccent(locale)}
          >
            {pickCopy(locale, glossEn, glossZh)}
          </Text>
        )}
      </VoiceStrip>
      <Text
        testID={isFront ? 'launch-active-word' : undefined}
        language="ja"
        weight="bold"
        style={{
          fontFamily: nativeVisualTokens.typography.japaneseSubtitle,
          fontSize: entry.word.length >= LONG_WORD ? 25 : 30,
          lineHeight: 35,
          letterSpacing: 0.6,
        }}
      >
        {entry.word}
      </Text>
      <EditorialBrushUnderline width={entry.wordBrushWidth} />
    </View>
  )
}

function MediaWindow(props: LaunchDeckCardProps) {
  const { isFront, locale, muted, activeScene, secondaryScene, geometry } = props
  const playing = isFront && secondaryScene === null ? activeScene : undefined
  return (
    <View className="bg-media">
      <VoiceStrip {...props} height={geometry.tier2Height} keepsAll>
        {({ poster, video }, voice) => (
          <>
            {/* Stays while the window over it is made anew, which would show the black ground. */}
            <FilmCardVideoWindow posterSrc={poster} active={false} />
            {voice === playing && (
              <FilmCardVideoWindow
                key={props.slotKey}
                posterSrc={poster}
                videoSrc={video}
                muted={muted}
                replayNonce={props.replayNonce}
                active
              />
            )}
          </>
        )}
      </VoiceStrip>
      {isFront && (
        <>
          <Pressable
            role="button"
            aria-label={pickCopy(
              locale,
              'Swipe sideways for clips or up and down for words',
              '左右滑换片段，上下刷换新词',
            )}
            testID="launch-flip-card"
            onPress={props.onPressCard}
            className="absolute inset-0 web:-outline-offset-4 web:outline-media-foreground"
          />
          <SoundToggle
            testID="launch-sound-toggle"
            muted={muted}
            locale={locale}
            chineseOffer={SOUND_OFFER}
            inset={10}
            onPress={props.onToggleMuted}
          />
        </>
      )}
    </View>
  )
}

function VoiceDots({ entry, indicatorScene, isFront, locale, onSetScene }: LaunchDeckCardProps) {
  return (
    <View className="-my-2 flex-row justify-center">
      {entry.clips.map((_, voice) => (
        <Pressable
          key={voice}
          role="button"
          aria-label={pickCopy(locale, `Voice ${voice + 1}`, `原声 ${voice + 1}`)}
          {...toggledState(voice === indicatorScene)}
          testID={isFront ? `launch-theater-scene-${voice}` : undefined}
          disabled={!isFront}
          hitSlop={{ left: 5, right: 5 }}
          onPress={() => onSetScene(voice)}
          className="rounded-full px-[3px] py-2"
        >
          <View
            className={cn(
              'h-1 rounded-full',
              voice === indicatorScene ? 'w-5 bg-action' : 'w-2.5 bg-rule',
            )}
          />
        </Pressable>
      ))}
    </View>
  )
}

type VoiceStripProps = LaunchDeckCardProps & {
  height: number
  /** The other voices are there too, unseen: their pictures are then loaded when they slide in. */
  keepsAll?: boolean
  children: (clip: LaunchShowcaseClip, voice: number) => ReactNode
}

function VoiceStrip({ entry, geometry, height, keepsAll, children, ...voices }: VoiceStripProps) {
  const width = geometry.cardWidth
  return (
    <View className="pointer-events-none overflow-hidden" style={{ width, height }}>
      {entry.clips.map((clip, voice) => {
        const offset = offsetOf(voice, voices)
        if (offset === undefined && !keepsAll) return null
        const transform = [{ translateX: offset ?? width }]
        return (
          <View key={voice} className="absolute" style={{ width, height, transform }}>
            {children(clip, voice)}
          </View>
        )
      })}
    </View>
  )
}

function offsetOf(voice: number, voices: CardVoices): number | undefined {
  if (voice === voices.activeScene) return voices.primaryClipTx
  return voice === voices.secondaryScene ? voices.secondaryClipTx : undefined
}
