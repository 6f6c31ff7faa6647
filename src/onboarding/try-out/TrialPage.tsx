/*
 * Lays out one clip of the trial as a feed page, from the feed's own controls with the trial's
 * cues added. The page holds no state: beat, sound, answers and motion are read from `trial`, and
 * presses go back through its callbacks, which decide what happens next. Several pages can be
 * mounted at once, so whatever must happen on one page alone is tied to `isShown`. The cues also
 * wait for their beat and give way while a pager moves.
 */
import { Pressable, View } from 'react-native'
import { AssistantClipEntry } from '@/feed/controls/AssistantClipEntry'
import { ClipSequenceToggleButton } from '@/feed/controls/ClipSequenceToggleButton'
import { ClipSideAction } from '@/feed/controls/ClipSideAction'
import { ClipTargetHeader } from '@/feed/controls/ClipTargetHeader'
import { ClipActionBar } from '@/feed/pager/ClipActionBar'
import { ClipScene } from '@/feed/pager/ClipScene'
import { ClipSubtitleSlot } from '@/feed/pager/ClipSubtitleSlot'
import { ClipTargetSlot } from '@/feed/pager/ClipTargetSlot'
import { FeedControls } from '@/feed/pager/FeedLayout'
import { ScalingDotsWindow } from '@/feed/pager/ScalingDotsWindow'
import { VIDEO_BAND, VIDEO_BAND_BOTTOM } from '@/feed/pager/sceneMeasures'
import { formatAudioSequenceLabel, pickCopy } from '@/onboarding/answers/copy'
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { FilmCardVideoWindow } from '@/onboarding/shared/FilmCardVideoWindow'
import { SoundToggle } from '@/onboarding/shared/SoundToggle'
import { SubtitlePanel } from '@/playback/subtitles/SubtitlePanel'
import { BrandIcon } from '@/ui/BrandIcon'
import { SCALING_DOTS_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { InSituAnchoredCallout } from './cues/InSituAnchoredCallout'
import { InSituVerticalSwipeCue, RightEdgeSwipeShimmer } from './cues/swipeCues'
import type { LiveTrialClip } from './liveTrialBundle'
import { targetWordKey } from './trialLookup'
import type { TrialMeasures } from './trialMeasures'
import type { LiveTrial } from './useLiveTrial'

type TrialPageProps = { trial: LiveTrial; clip: LiveTrialClip; measures: TrialMeasures }
/**
 * `isShown` is worked out once in TrialPage and handed down, so that the parts of a page cannot
 * disagree about it.
 */
type PartProps = TrialPageProps & { isShown: boolean }

/**
 * Handed to the sound button as its Chinese wording; there is no English twin here.
 */
const SOUND_OFFER = { text: '原声', label: '开启原声' }
/** The callout under the dots hangs this far into the subtitle's place. */
const CALLOUT_ROOM = 40
// Padding, not a touch margin: browsers know none.
const RAIL_BUTTON = '-mx-2.5 mt-3 h-11 justify-center px-2.5 active:opacity-50'

export function TrialPage(page: TrialPageProps) {
  // Clips are compared as objects, not by id. A copy with the same fields would count as hidden:
  // silent, without cues and with its replay count at 0.
  const part = { ...page, isShown: page.clip === page.trial.shownClip }
  return (
    <ClipScene testID={`magic-trial-page-${page.clip.id}`} bottomInset={page.measures.dockHeight}>
      <Video {...part} />
      <Header {...part} />
      <Actions {...part} />
      <Subtitle {...part} />
      <Voices {...part} />
    </ClipScene>
  )
}

/**
 * A hidden page is muted whatever the learner chose, so two clips are never asked to sound
 * together. Its replay count is held at 0, so a replay asked for on the shown page does not reach
 * its neighbours. The swipe cues get `isMoving` as `hidden`, which unmounts them, so their motion
 * starts afresh when the pager rests.
 */
function Video({ trial, clip, isShown }: PartProps) {
  const { beat, locale, muted, isMoving } = trial
  return (
    <View
      className="pointer-events-box-none absolute inset-x-0 overflow-hidden bg-media"
      style={VIDEO_BAND}
    >
      <FilmCardVideoWindow
        posterSrc={clip.poster}
        videoSrc={clip.video}
        active={isShown}
        muted={muted || !isShown}
        replayNonce={isShown ? trial.replayNonce : 0}
      />
      <View className="pointer-events-none absolute top-3 left-3 flex-row items-center gap-1.5 rounded-full bg-media-scrim px-2.5 py-[5px]">
        <BrandIcon name="media.play" size={10} className="text-media-foreground" />
        <Text typography="micro" weight="semibold" className="text-media-foreground">
          {`${clip.sourceLabel} · ${clip.sceneTag}`}
        </Text>
      </View>
      {isShown && beat === 'swipe-scene' && <RightEdgeSwipeShimmer hidden={isMoving} />}
      <SoundToggle
        testID="magic-trial-sound"
        muted={muted}
        locale={locale}
        chineseOffer={SOUND_OFFER}
        inset={12}
        onPress={trial.toggleMuted}
      />
      {isShown && beat === 'scroll-word' && (
        <InSituVerticalSwipeCue
          label={pickCopy(locale, 'Swipe up for next word', '上滑换下一个高频词')}
          hidden={isMoving}
          onPress={trial.pressSwipeCue}
        />
      )}
    </View>
  )
}

/**
 * Takes no account of `isShown`, so the header is the same on hidden pages and does not change as
 * one slides in. The word calls `trial.unlock`, as do the subtitle, its callout and the assistant
 * button; whether a press counts yet is up to the trial. During 'swipe-scene', for instance, a
 * press on the sentence brings no new beat.
 */
function Header({ trial, clip }: PartProps) {
  // Serves as both the visible text and the accessible name, so the two stay alike.
  const skip = pickCopy(trial.locale, 'Skip', '跳过')
  return (
    <FeedControls>
      <ClipTargetSlot
        leftAccessory={
          <Pressable
            role="button"
            aria-label={pickCopy(trial.locale, 'Back', '返回')}
            testID="magic-trial-back"
            onPressIn={() => triggerOnboardingFeedback('nav_back', 'Live Trial 返回')}
            onPress={trial.back}
            className={RAIL_BUTTON}
          >
            <BrandIcon name="nav.chevron-left" size={nativeVisualTokens.iconSize.nav} />
          </Pressable>
        }
        trailing={
          <Pressable
            role="button"
            aria-label={skip}
            testID="magic-trial-skip"
            onPress={trial.skip}
            className={RAIL_BUTTON}
          >
            <Text typography="detail" weight="medium" className="text-ink-secondary">
              {skip}
            </Text>
          </Pressable>
        }
      >
        <ClipTargetHeader
          target={clip.targetWord}
          meaning={clip.contextualMeaning}
          onPress={trial.unlock}
        />
      </ClipTargetSlot>
    </FeedControls>
  )
}

/**
 * "Know it" leaves the trial through `trial.complete` from any beat, and is lit once the word is
 * unlocked. The sequence button is lit for any sequence but 'clip'. Its bubble stays empty until
 * the first press, as `bubbleNonce` is then 0, and on pages that are not shown.
 */
function Actions({ trial, isShown }: PartProps) {
  const { locale, bubbleNonce } = trial
  const { audioSequence } = trial.answers
  return (
    <ClipActionBar
      left={
        <ClipSideAction
          icon="clip.mastered"
          label={pickCopy(locale, 'Know it', '掌握')}
          tone="known"
          active={trial.beat === 'word-unlocked'}
          onPress={trial.complete}
        />
      }
      right={
        <>
          <ClipSequenceToggleButton
            // Made anew when its page is shown, or it would bring up the bubble of an earlier press.
            key={String(isShown)}
            active={audioSequence !== 'clip'}
            bubbleMessage={
              isShown && bubbleNonce > 0 ? formatAudioSequenceLabel(audioSequence, locale) : ''
            }
            bubbleNonce={bubbleNonce}
            onPress={trial.switchSequence}
          />
          <AssistantClipEntry onOpen={trial.unlock} />
        </>
      }
    />
  )
}

/**
 * Has three looks. At rest it follows the learner's subtitle mode and fits its own size. With the
 * tap hint it takes the measured size tier instead and marks the target word. Once unlocked it
 * goes to 'target' mode, keeps the mark and makes room for the taller bottom inset of the dock.
 */
function Subtitle({ trial, clip, isShown, measures }: PartProps) {
  const { beat, locale } = trial
  const { targetWord: word, transcript } = clip
  const isUnlocked = beat === 'word-unlocked'
  // Drives the callout, the text size and the marked word together, so these change in the same
  // render.
  const hints = isShown && beat === 'tap-word' && !trial.isMoving
  // Leaves out `isShown` and `isMoving` on purpose of layout: the room stays while the callout
  // hides during a move, so the text does not jump by 40. The first voice alone gets it, since
  // that is where 'swipe-scene' is spent.
  const isUnderCallout = beat === 'swipe-scene' && clip === trial.focusTakes[0]
  return (
    <ClipSubtitleSlot
      top={measures.subtitleTop}
      inset={isUnlocked ? measures.dockHeight : measures.quietInset}
      style={{
        paddingTop: isUnderCallout ? CALLOUT_ROOM : 0,
        paddingBottom: 0,
        gap: 2,
        overflow: 'visible',
      }}
    >
      {hints && (
        <InSituAnchoredCallout
          variant="subtitle-tap"
          tailDirection="down"
          tailAlignLeftPct="30%"
          word={word}
          label={pickCopy(
            locale,
            `Tap “${word}” to see it in use`,
            `点一下「${word}」，看真实用法`,
          )}
          onPress={trial.unlock}
        />
      )}
      <SubtitlePanel
        transcript={transcript}
        mode={isUnlocked ? 'target' : trial.answers.subtitleMode}
        hintSubtitleTap={hints}
        autoFit={!hints}
        tierIndex={hints ? measures.hintTier : undefined}
        selectedKey={hints || isUnlocked ? targetWordKey(transcript) : undefined}
        onSelect={trial.unlock}
      />
    </ClipSubtitleSlot>
  )
}

/**
 * The dots belong to the second word. The clip of the first word is not among the takes, so its
 * page gets none; without that check `indexOf` would hand -1 to the dots. The callout's press
 * picks index 1, the second voice, which is where a swipe to the left from the first one leads.
 */
function Voices({ trial, clip, isShown }: PartProps) {
  const { focusTakes, locale } = trial
  const word = clip.targetWord
  if (!focusTakes.includes(clip)) return null
  const hints = isShown && trial.beat === 'swipe-scene' && !trial.isMoving
  return (
    <ScalingDotsWindow
      total={focusTakes.length}
      activeIndex={focusTakes.indexOf(clip)}
      top={VIDEO_BAND_BOTTOM}
      topOffset={SCALING_DOTS_PRESENTATION.inlineTopOffset}
      onSelect={trial.selectVoice}
      whisper={
        hints && (
          <InSituAnchoredCallout
            variant="horizontal"
            tailDirection="up"
            word={word}
            label={pickCopy(
              locale,
              `Swipe left · hear ${word} in another voice`,
              `左滑，换个原声听「${word}」`,
            )}
            onPress={() => trial.selectVoice(1)}
          />
        )
      }
    />
  )
}
