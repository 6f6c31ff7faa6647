/*
 * Fills a node's popover with a header and, below it, either the list of lessons or one start
 * button. The node's status sets the colours through `popoverTint`, which the surrounding frame
 * calls too, so that card and frame match. The card keeps no state: readiness, loading and a
 * failed opening come in as props, and presses go out through `actions`. When the list is shown,
 * the header leaves out its detail line.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { Button } from '@/ui/Button'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { useThemeColor, type ThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { COURSE_PATH_LAYOUT as LAYOUT } from '../coursePathLayout'
import type { PathNodeStatus } from '../model/pathNodeStates'
import { PathGuideButton } from '../PathGuideButton'
import type { LessonPopoverProps } from './LessonPopoverContent'
import { popoverDetail, startLabel } from './lessonPopoverTexts'
import { PathLessonChoices, PathRetryIcon } from './PathLessonChoices'

/**
 * The props come from the module that renders this card. The import is for types only, so the two
 * modules don't load each other in a circle at run time.
 */
type CardProps = Omit<LessonPopoverProps, 'popupPlacement'> & { viewportHeight: number }

/** `accent` is a class for the texts that stand on the pale parts. */
type Tint = {
  fill: ThemeColor
  border: ThemeColor
  title: ThemeColor
  accent: string
  /**
   * Set for the two coloured cards, done and available. It puts the detail line on a pale surface
   * of its own, gives the header a minimum height and colours the guide icon like the title.
   */
  highlighted: boolean
}

export function popoverTint(status: PathNodeStatus): Tint {
  if (status === 'done') {
    return {
      fill: 'known',
      border: 'known',
      title: 'known-foreground',
      accent: 'text-path-done-popup-detail',
      highlighted: true,
    }
  }
  if (status === 'available') {
    return {
      fill: 'action',
      border: 'action',
      title: 'path-current-popup-foreground',
      accent: 'text-path-current-popup-detail',
      highlighted: true,
    }
  }
  // Skipped and upcoming nodes share this neutral look. Its accent only reaches the start button,
  // as the detail line takes the secondary ink when the card isn't highlighted.
  return { fill: 'fill', border: 'rule', title: 'ink', accent: 'text-learning', highlighted: false }
}

/**
 * The icon sits in the middle of a larger touch area, so half of the difference is empty on each
 * side. With a touch area of 44 and an icon of 20, the button has to move out by 12 for the icon
 * to meet the edge.
 */
const { minimumTouch } = nativeVisualTokens.interaction
/** The guide's icon lines up with the card's edge and the title's first line, not its touch area. */
const GUIDE_OUTSET = (minimumTouch - nativeVisualTokens.navigation.iconSize) / 2
/**
 * The same idea upwards: the touch area is centred on the first title line. A touch area of 44 and
 * a line height of 24 give a rise of 10.
 */
const GUIDE_RISE = (minimumTouch - LAYOUT.popupTitleType.lineHeight) / 2
/**
 * The height of a title line, the gap and a padded detail line together. It is used as a minimum,
 * so a coloured card keeps this height when the detail is empty, and still grows with a title that
 * wraps.
 */
const HIGHLIGHTED_HEADER =
  LAYOUT.popupTitleType.lineHeight +
  LAYOUT.popupSubtitleGap +
  LAYOUT.popupChapterType.lineHeight +
  2 * LAYOUT.popupDetailPaddingVertical

/** What a node's popover holds: its title, and either a start button or the list of its lessons. */
export function LessonPopoverCard(props: CardProps) {
  const { state, actions } = props
  const { onChooseLesson } = actions
  // The list needs both a handler and choices. Without `onChooseLesson`, a skipped node gets a
  // start button that can be pressed, and an upcoming one gets a blocked button.
  const choices = onChooseLesson && state.status !== 'done' ? state.lessonChoices : undefined
  return (
    <>
      <Header {...props} showsDetail={!choices} />
      {choices && onChooseLesson ? (
        <PathLessonChoices
          lessons={choices}
          ready={props.ready}
          maxHeight={props.viewportHeight * LAYOUT.lessonChoices.maxScreenRatio}
          openingError={props.openingError}
          onChoose={onChooseLesson}
        />
      ) : (
        <StartButton {...props} />
      )}
    </>
  )
}

function Header({
  node,
  sectionId,
  state,
  actions,
  showsDetail,
}: CardProps & { showsDetail: boolean }) {
  const { highlighted, accent, title } = popoverTint(state.status)
  const color = useThemeColor(title)
  // The guide button needs a published lesson to show as well as a handler. The detail text is
  // told about the outcome, not about `previewable` alone.
  const onGuide = state.previewable ? actions.onGuide : undefined
  const detail = showsDetail ? popoverDetail(state, { hasGuide: onGuide !== undefined }) : ''
  // An available node with a published lesson keeps the room for the guide button even if there is
  // no guide handler, so its title has the same width either way. The room is the part of the
  // button that lies inside the header, plus a gap: 44 - 12 = 32 in the example for
  // `GUIDE_OUTSET`.
  const keepsSlot = onGuide !== undefined || (state.status === 'available' && !state.lessonPending)
  return (
    <View
      style={{
        minHeight: highlighted ? HIGHLIGHTED_HEADER : undefined,
        paddingRight: keepsSlot ? minimumTouch - GUIDE_OUTSET + LAYOUT.popupTitleGap : 0,
        gap: LAYOUT.popupSubtitleGap,
      }}
    >
      <Text role="heading" weight="bold" style={[LAYOUT.popupTitleType, { color }]}>
        {node.title}
      </Text>
      {detail !== '' && (
        <View
          className={cn(
            'max-w-full self-start',
            highlighted && 'rounded-button-md bg-path-popup-detail-surface',
          )}
          style={
            highlighted && {
              paddingHorizontal: LAYOUT.popupDetailPaddingHorizontal,
              paddingVertical: LAYOUT.popupDetailPaddingVertical,
            }
          }
        >
          <Text
            className={highlighted ? accent : 'text-ink-secondary'}
            style={LAYOUT.popupChapterType}
          >
            {detail}
          </Text>
        </View>
      )}
      {onGuide && (
        <View className="absolute" style={{ top: -GUIDE_RISE, right: -GUIDE_OUTSET }}>
          <PathGuideButton
            label={t('看看学什么')}
            iconColor={highlighted ? color : undefined}
            pressedClassName="active:opacity-path-guide-pressed"
            onPress={() => onGuide(sectionId, node.id)}
          />
        </View>
      )}
    </View>
  )
}

function StartButton({ node, state, ready, loading, openingError, actions }: CardProps) {
  const { highlighted, accent } = popoverTint(state.status)
  // Blocked is a matter of the node itself and changes the colours and the weight of the label. A
  // button that merely isn't `ready` is disabled too, but keeps its normal look.
  const blocked = state.status === 'upcoming' || state.lessonPending
  // Shared by the start and the retry button, so that the card keeps its measures when one
  // replaces the other.
  const look = {
    variant: 'plain',
    size: 'content',
    'aria-busy': loading && !blocked,
    style: {
      marginTop: LAYOUT.popupActionGap,
      minHeight: LAYOUT.startHeight,
      borderRadius: LAYOUT.startRadius,
    },
  } as const

  // An error takes the place of the start button whatever the status is. The retry button doesn't
  // look at `ready`, so it can be pressed while starting is held back.
  if (openingError) {
    // The visible text is the message alone. The spoken label adds the word for retrying, which
    // sighted users get from the icon.
    const message = t(openingError.offline ? '联网后再试' : '当前课程暂时打不开')
    return (
      <Button
        {...look}
        testID="course-retry"
        aria-label={t('{{message}}，重试', { message })}
        className="bg-path-popup-detail-surface px-3 active:opacity-90"
        onPress={openingError.retry}
      >
        <PathRetryIcon />
        <Text
          weight="bold"
          numberOfLines={1}
          aria-live="polite"
          className="shrink text-path-current-popup-detail"
        >
          {message}
        </Text>
      </Button>
    )
  }
  // On a coloured card the button needs the pale surface that `accent` is made for. On the neutral
  // card it stands out by the canvas colour.
  const surface = highlighted ? 'bg-path-popup-detail-surface' : 'bg-canvas'
  return (
    <Button
      {...look}
      testID="course-start"
      disabled={!ready || blocked}
      className={cn('px-3 active:opacity-90', blocked ? 'bg-rule' : surface)}
      onPress={() => actions.onStart(node.id)}
    >
      <Text
        weight={blocked ? 'regular' : 'bold'}
        className={blocked ? 'text-ink-secondary' : accent}
      >
        {startLabel(state)}
      </Text>
    </Button>
  )
}
