// One file for each glyph: the set's index alone weighs more than the rest of the kit.
import { ArrowCounterClockwiseIcon } from 'phosphor-react-native/src/icons/ArrowCounterClockwise'
import { ArrowLeftIcon } from 'phosphor-react-native/src/icons/ArrowLeft'
import { ArrowRightIcon } from 'phosphor-react-native/src/icons/ArrowRight'
import { ArrowUpIcon } from 'phosphor-react-native/src/icons/ArrowUp'
import { BellRingingIcon } from 'phosphor-react-native/src/icons/BellRinging'
import { BookOpenIcon } from 'phosphor-react-native/src/icons/BookOpen'
import { BookOpenTextIcon } from 'phosphor-react-native/src/icons/BookOpenText'
import { BookmarkSimpleIcon } from 'phosphor-react-native/src/icons/BookmarkSimple'
import { CalendarCheckIcon } from 'phosphor-react-native/src/icons/CalendarCheck'
import { CaretDownIcon } from 'phosphor-react-native/src/icons/CaretDown'
import { CaretLeftIcon } from 'phosphor-react-native/src/icons/CaretLeft'
import { CaretRightIcon } from 'phosphor-react-native/src/icons/CaretRight'
import { CaretUpIcon } from 'phosphor-react-native/src/icons/CaretUp'
import { CheckIcon } from 'phosphor-react-native/src/icons/Check'
import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle'
import { ChecksIcon } from 'phosphor-react-native/src/icons/Checks'
import { CircleIcon } from 'phosphor-react-native/src/icons/Circle'
import { ClockIcon } from 'phosphor-react-native/src/icons/Clock'
import { CloudArrowUpIcon } from 'phosphor-react-native/src/icons/CloudArrowUp'
import { CloudCheckIcon } from 'phosphor-react-native/src/icons/CloudCheck'
import { CompassIcon } from 'phosphor-react-native/src/icons/Compass'
import { CopyIcon } from 'phosphor-react-native/src/icons/Copy'
import { DotsThreeIcon } from 'phosphor-react-native/src/icons/DotsThree'
import { EyeIcon } from 'phosphor-react-native/src/icons/Eye'
import { EyeSlashIcon } from 'phosphor-react-native/src/icons/EyeSlash'
import { FilmSlateIcon } from 'phosphor-react-native/src/icons/FilmSlate'
import { FireIcon } from 'phosphor-react-native/src/icons/Fire'
import { FlagIcon } from 'phosphor-react-native/src/icons/Flag'
import { GaugeIcon } from 'phosphor-react-native/src/icons/Gauge'
import { GearSixIcon } from 'phosphor-react-native/src/icons/GearSix'
import { HeadphonesIcon } from 'phosphor-react-native/src/icons/Headphones'
import { InfoIcon } from 'phosphor-react-native/src/icons/Info'
import { LightbulbIcon } from 'phosphor-react-native/src/icons/Lightbulb'
import { ListIcon } from 'phosphor-react-native/src/icons/List'
import { LockSimpleIcon } from 'phosphor-react-native/src/icons/LockSimple'
import { MagnifyingGlassIcon } from 'phosphor-react-native/src/icons/MagnifyingGlass'
import { MicrophoneIcon } from 'phosphor-react-native/src/icons/Microphone'
import { PauseIcon } from 'phosphor-react-native/src/icons/Pause'
import { PencilSimpleIcon } from 'phosphor-react-native/src/icons/PencilSimple'
import { PlayIcon } from 'phosphor-react-native/src/icons/Play'
import { PlayCircleIcon } from 'phosphor-react-native/src/icons/PlayCircle'
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus'
import { QuestionIcon } from 'phosphor-react-native/src/icons/Question'
import { RadioButtonIcon } from 'phosphor-react-native/src/icons/RadioButton'
import { ShieldCheckIcon } from 'phosphor-react-native/src/icons/ShieldCheck'
import { SignOutIcon } from 'phosphor-react-native/src/icons/SignOut'
import { SlidersHorizontalIcon } from 'phosphor-react-native/src/icons/SlidersHorizontal'
import { SparkleIcon } from 'phosphor-react-native/src/icons/Sparkle'
import { SpeakerHighIcon } from 'phosphor-react-native/src/icons/SpeakerHigh'
import { StarIcon } from 'phosphor-react-native/src/icons/Star'
import { StopCircleIcon } from 'phosphor-react-native/src/icons/StopCircle'
import { UserCircleIcon } from 'phosphor-react-native/src/icons/UserCircle'
import { WarningCircleIcon } from 'phosphor-react-native/src/icons/WarningCircle'
import { WifiHighIcon } from 'phosphor-react-native/src/icons/WifiHigh'
import { WifiSlashIcon } from 'phosphor-react-native/src/icons/WifiSlash'
import { XIcon } from 'phosphor-react-native/src/icons/X'
import { XCircleIcon } from 'phosphor-react-native/src/icons/XCircle'
import {
  ChatSparkGlyph,
  ClipLoopAudioGlyph,
  ClipLoopVideoGlyph,
  FlashcardsGlyph,
  KanaHiraganaGlyph,
} from './ownGlyphs'
import type { Glyph, GlyphWeight } from './ownGlyphs'

/** What an icon means, its glyph, and the weight it has unless a caller says otherwise. */
export const ICONS = {
  'tab.path': [CompassIcon, 'bold'],
  'tab.feed': [PlayCircleIcon, 'bold'],
  'tab.vocab': [BookOpenIcon, 'bold'],
  'tab.account': [UserCircleIcon, 'bold'],
  'nav.back': [ArrowLeftIcon, 'bold'],
  'nav.close': [XIcon, 'bold'],
  'nav.menu': [ListIcon, 'bold'],
  'nav.chevron-right': [CaretRightIcon, 'regular'],
  'nav.chevron-left': [CaretLeftIcon, 'bold'],
  'nav.chevron-down': [CaretDownIcon, 'regular'],
  'nav.chevron-up': [CaretUpIcon, 'regular'],
  'clip.save': [StarIcon, 'bold'],
  'clip.speed': [GaugeIcon, 'bold'],
  'clip.mastered': [CheckCircleIcon, 'bold'],
  'clip.explain': [ChatSparkGlyph, 'bold'],
  'clip.more': [DotsThreeIcon, 'bold'],
  'clip.listening': [HeadphonesIcon, 'bold'],
  'clip.loop-video': [ClipLoopVideoGlyph, 'bold'],
  'clip.loop-audio': [ClipLoopAudioGlyph, 'bold'],
  'clip.source': [FilmSlateIcon, 'bold'],
  'media.play': [PlayIcon, 'fill'],
  'media.play-circle': [PlayCircleIcon, 'bold'],
  'media.pause': [PauseIcon, 'fill'],
  'media.stop': [StopCircleIcon, 'fill'],
  'media.speak': [SpeakerHighIcon, 'bold'],
  'target.info': [InfoIcon, 'bold'],
  'vocab.search': [MagnifyingGlassIcon, 'bold'],
  'vocab.filter': [SlidersHorizontalIcon, 'bold'],
  'vocab.visible': [EyeIcon, 'bold'],
  'vocab.hidden': [EyeSlashIcon, 'bold'],
  'vocab.bookmark': [BookmarkSimpleIcon, 'bold'],
  'vocab.batch': [ChecksIcon, 'bold'],
  'vocab.cards': [FlashcardsGlyph, 'bold'],
  'vocab.copy': [CopyIcon, 'bold'],
  'vocab.add': [PlusIcon, 'bold'],
  'action.reset': [ArrowCounterClockwiseIcon, 'bold'],
  'course.theory': [BookOpenTextIcon, 'bold'],
  'course.speaking': [MicrophoneIcon, 'bold'],
  'course.writing': [PencilSimpleIcon, 'bold'],
  'course.kana': [KanaHiraganaGlyph, 'bold'],
  'course.hint': [LightbulbIcon, 'bold'],
  'course.report': [FlagIcon, 'bold'],
  'action.next': [ArrowRightIcon, 'bold'],
  'action.send': [ArrowUpIcon, 'bold'],
  'stat.spark': [SparkleIcon, 'fill'],
  'form.circle': [CircleIcon, 'bold'],
  'form.radio': [RadioButtonIcon, 'fill'],
  'state.check': [CheckIcon, 'bold'],
  'result.correct': [CheckCircleIcon, 'fill'],
  'result.wrong': [XCircleIcon, 'fill'],
  'result.warning': [WarningCircleIcon, 'bold'],
  'status.help': [QuestionIcon, 'bold'],
  'status.lock': [LockSimpleIcon, 'bold'],
  'status.bell': [BellRingingIcon, 'bold'],
  'status.clock': [ClockIcon, 'bold'],
  'status.calendar': [CalendarCheckIcon, 'bold'],
  'status.flame': [FireIcon, 'fill'],
  'status.shield': [ShieldCheckIcon, 'bold'],
  'status.offline': [WifiSlashIcon, 'bold'],
  'status.online': [WifiHighIcon, 'bold'],
  'status.sync-pending': [CloudArrowUpIcon, 'bold'],
  'status.sync-done': [CloudCheckIcon, 'bold'],
  'setting.gear': [GearSixIcon, 'bold'],
  'setting.logout': [SignOutIcon, 'bold'],
} as const satisfies Record<string, readonly [Glyph, GlyphWeight]>
