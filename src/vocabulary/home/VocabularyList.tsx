/*
 * Draws one list of words, for a status tab or for the search, with paging at both ends and a
 * skeleton, an error or an empty state where words are lacking. Several such lists can lie over
 * one another, and isShown decides which one is seen, takes touches and asks for pages. The words
 * come from page and the row actions from rows, while the id of the open row is held by the
 * parent. A comparison given to memo keeps a hidden list from being drawn again until its words
 * change or it is shown.
 */
import { memo, type ReactElement, type ReactNode } from 'react'
import { ScrollView, StyleSheet, View, type ScrollViewProps } from 'react-native'
import { GestureDetector, useNativeGesture, type NativeGesture } from 'react-native-gesture-handler'
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg'
import { WindowedList } from '@/platform/windowed-list'
import { cn } from '@/ui/classNames'
import { InlineNotice } from '@/ui/notices/notices'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useDrawingId } from '@/ui/useDrawingId'
import { CardCell, PAGING_THRESHOLD } from '../controls/CardCell'
import { idOf } from '../controls/idOf'
import { retryAction } from '../controls/retryAction'
import { WordListSkeleton } from '../controls/WordListSkeleton'
import { VocabularyRow, type VocabularyWord } from '../rows/VocabularyRow'
import type { WordPage, WordRows, WordStatus } from './LearningCenterHomeProps'

export type VocabularyListProps = {
  name: WordStatus | 'search'
  /**
   * Its words are missing until a first page is there, and an empty array when there are none; the
   * two lead to different things on the screen.
   */
  page: WordPage
  /** The others stay mounted under it, and so keep their places. */
  isShown: boolean
  rows: WordRows
  header?: ReactNode
  /** What stands there when there are no words. */
  empty: ReactElement | undefined
  /** The error that the screen shows already, which the list doesn't repeat. */
  screenError?: string | null
  animate: boolean
  rowsAtOnce?: number
  /**
   * A single id for the list, so opening one row closes the one before. A hidden list shows no row
   * open, whatever the id.
   */
  openRowId: string | null
  onRowOpen: (id: string, isOpen: boolean) => void
}

const { vocabularyListEdges: EDGES, learningCenter } = nativeVisualTokens
// One for all draws: with a new configuration comes a new gesture, and every row is drawn again.
const SCROLLING = {}

export const VocabularyList = memo(function VocabularyList(props: VocabularyListProps) {
  const { name, page, isShown, rows } = props
  const { onMoreWord, onAddToCollection } = rows
  const scrollGesture = useNativeGesture(SCROLLING)
  const words = page.words ?? []
  // During an update the list stays visible, but touches, paging and screen readers are shut out,
  // so nobody acts on words that are about to be replaced.
  const isUsable = isShown && !page.updating
  const animate = props.animate && isShown

  // The two optional actions are passed as undefined when the screen doesn't offer them, so the
  // row can tell; the other callbacks are wrapped for every row. The count is that of the loaded
  // words, so the last loaded row is the last of the card until more arrive.
  const renderRow = ({ item: word, index }: { item: VocabularyWord; index: number }) => (
    <CardCell index={index} count={words.length}>
      <VocabularyRow
        word={word}
        showDivider={index > 0}
        scrollGesture={scrollGesture}
        busy={rows.busyIds?.includes(word.id)}
        changed={isShown && rows.changedIds?.includes(word.id)}
        speaking={rows.speakingId === word.id}
        loadingSpeech={rows.loadingSpeechId === word.id}
        actionsOpen={isShown && props.openRowId === word.id}
        onActionsOpen={(isOpen) => props.onRowOpen(word.id, isOpen)}
        onToggle={() => rows.onMastery?.(word)}
        onWord={() => rows.onWord(word)}
        onPlay={() => rows.onPlay(word)}
        onMore={onMoreWord && (() => onMoreWord(word))}
        onAddToCollection={onAddToCollection && (() => onAddToCollection(word))}
      />
    </CardCell>
  )
  // With no rows there are three cases: loaded words give the empty state, an error gives nothing
  // here because the header tells it, and otherwise the skeleton stands in. Paging callbacks are
  // left out unless the list is usable and has more on that side, so a hidden list loads nothing
  // by its scroll position.
  return (
    <View
      testID={`vocabulary-list-${name}`}
      aria-hidden={!isUsable}
      // What is only transparent would still get a browser's keyboard focus.
      className={cn('absolute inset-0', !isShown && 'web:invisible')}
      style={{
        opacity: isShown ? 1 : learningCenter.inactiveListOpacity,
        pointerEvents: isUsable ? 'auto' : 'none',
      }}
    >
      <WindowedList
        data={words}
        keyExtractor={idOf}
        renderItem={renderRow}
        renderScrollComponent={(scroll) => (
          <VocabularyScrollView {...scroll} gesture={scrollGesture} />
        )}
        maxToRenderPerBatch={props.rowsAtOnce}
        keepsPlace={name !== 'search'}
        contentContainerStyle={styles.content}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        onStartReached={isUsable && page.hasPrevious ? () => page.onPrevious?.() : undefined}
        onStartReachedThreshold={PAGING_THRESHOLD}
        onEndReached={isUsable && page.hasMore ? () => page.onMore?.() : undefined}
        onEndReachedThreshold={PAGING_THRESHOLD}
        ListHeaderComponent={<ListHeader {...props} />}
        ListFooterComponent={
          page.loadingMore ? <WordListSkeleton rows={2} animate={animate} /> : undefined
        }
        ListEmptyComponent={
          page.words ? props.empty : page.error ? undefined : <WordListSkeleton animate={animate} />
        }
      />
      {isShown && name !== 'search' && <VocabularyListBottomFade />}
    </View>
  )
}, staysHiddenAsItIs)

/** Typing in the search draws the screen for every letter, but not the three lists under it. */
function staysHiddenAsItIs(before: VocabularyListProps, now: VocabularyListProps): boolean {
  // True skips the draw. Two hidden lists with the same word objects in the same order are equal
  // even if the arrays are new; one replaced object, or null turning into an empty array, draws
  // again. Other props aren't compared, so a change in them reaches a hidden list only with its
  // next draw.
  const [old, words] = [before.page.words, now.page.words]
  if (before.isShown || now.isShown || old?.length !== words?.length) return false
  return words?.every((word, index) => word === old?.[index]) ?? true
}

/**
 * Errors are compared by their text: if the screen already shows the same one, this notice and its
 * retry are left out.
 */
function ListHeader({ header, page: { error, onRetry }, screenError }: VocabularyListProps) {
  return (
    <>
      {header}
      {error && error !== screenError ? (
        <InlineNotice className="mx-page mb-3" action={retryAction(onRetry)}>
          {error}
        </InlineNotice>
      ) : null}
    </>
  )
}

/**
 * On the web, pan-y leaves vertical scrolling to the browser and sideways movement to the
 * gestures. The remaining props must all reach the scroll view, since the windowed list works
 * through them.
 */
function VocabularyScrollView({
  gesture,
  ...scroll
}: ScrollViewProps & { gesture: NativeGesture }) {
  return (
    <GestureDetector gesture={gesture} touchAction="pan-y">
      <ScrollView {...scroll} />
    </GestureDetector>
  )
}

function VocabularyListBottomFade() {
  // An SVG id holds for the whole document in a browser, so each fade needs its own, or it could
  // be filled from another one's gradient.
  const id = useDrawingId()
  const sheet = useThemeColor('sheet')
  return (
    <View aria-hidden className="pointer-events-none absolute inset-x-0 bottom-0">
      <Svg width="100%" height={EDGES.bottom}>
        <Defs>
          <LinearGradient id={id} x1="0" y1="0" x2="0" y2="1">
            <Stop offset={0} stopColor={sheet} stopOpacity={0} />
            <Stop offset={1} stopColor={sheet} stopOpacity={1} />
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${id})`} />
      </Svg>
    </View>
  )
}

/**
 * The bottom padding equals the height of the fade, so the last row can be scrolled clear of it.
 */
const styles = StyleSheet.create({
  content: { paddingTop: EDGES.top, paddingBottom: EDGES.bottom },
})
