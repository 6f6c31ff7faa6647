import { StyleSheet } from 'react-native'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

export const setupVisuals = nativeVisualTokens.guidedSetup

/** In the order in which a tier lists their sizes. */
const ROLES = ['heading', 'body', 'caption', 'emoji', 'value', 'display'] as const
export type SetupTypeRole = (typeof ROLES)[number]

/** Sizes follow the window's height, never its width: it is the height that runs out. */
export function setupType(windowHeight: number, role: SetupTypeRole) {
  const { typeTiers, minimumCaption, minimumBody, lineHeight, tracking } = setupVisuals
  const [, ...sizes] = typeTiers.find(([bound]) => windowHeight <= bound) ?? typeTiers[2]
  const minimum = role === 'caption' ? minimumCaption : minimumBody
  const fontSize = Math.max(sizes[ROLES.indexOf(role)] ?? minimum, minimum)
  const leading = fontSize >= 32 ? 'large' : fontSize >= 24 ? 'heading' : 'body'
  return { fontSize, lineHeight: fontSize * lineHeight[leading], letterSpacing: tracking }
}

export const setupButtonHeight = (windowHeight: number): number =>
  setupVisuals.buttonHeights.find(([bound]) => windowHeight <= bound)?.[1] ??
  setupVisuals.minimumTouch

const v = setupVisuals
const centred = { alignItems: 'center', justifyContent: 'center' } as const
const row = { flexDirection: 'row', alignItems: 'center' } as const
const square = (side: number) => ({ width: side, height: side })
const footer = { paddingVertical: v.footerInset, gap: v.headerGap }
const button = { ...centred, width: '100%', paddingHorizontal: v.rowInset } as const
const mainButton = { ...button, minHeight: v.ctaHeight, borderRadius: v.cardRadius }

export const setupStyles = StyleSheet.create({
  page: { flex: 1, paddingHorizontal: v.outerInset },
  top: { ...row, gap: v.gap, minHeight: v.minimumTouch, paddingVertical: v.headerGap },
  progressTrack: {
    flex: 1,
    height: v.progressHeight,
    borderRadius: v.pillRadius,
    overflow: 'hidden',
  },
  center: { ...centred, flex: 1, gap: v.gap, paddingVertical: v.headerBottom },
  landingHero: { ...centred, flex: 1, gap: v.headerGap, paddingHorizontal: v.headerGap },
  wordmark: {
    fontFamily: nativeVisualTokens.typography.bold,
    fontSize: v.wordmarkSize,
    lineHeight: v.wordmarkLineHeight,
  },
  landingHeadline: {
    fontSize: v.landingHeadlineSize,
    lineHeight: v.landingHeadlineLineHeight,
    textAlign: 'center',
  },
  landingTagline: { maxWidth: v.gridMaxWidth, textAlign: 'center' },
  landingActions: { width: '100%', gap: v.gap, paddingBottom: v.footerInset },
  mascotRow: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: v.headerGap,
    marginBottom: v.headerBottom,
  },
  speechSide: {
    flex: 1,
    marginTop: v.headerGap,
    borderRadius: v.cardRadius,
    paddingHorizontal: v.rowInset,
    paddingVertical: v.squarePadding,
    gap: v.headerGap / 2,
  },
  bubbleCenter: {
    alignItems: 'center',
    width: '100%',
    maxWidth: v.gridMaxWidth,
    borderRadius: v.bubbleRadius,
    paddingHorizontal: v.gridInset,
    paddingVertical: v.rowInset,
    gap: v.headerGap / 2,
  },
  bubbleText: {
    fontSize: v.bubbleTextSize,
    lineHeight: v.bubbleTextLineHeight,
    textAlign: 'center',
  },
  bubbleSideText: { fontSize: v.bubbleSideTextSize, lineHeight: v.bubbleSideTextLineHeight },
  sectionLabel: { marginTop: v.headerTop, marginBottom: v.headerGap },
  stacked: { width: '100%', gap: v.gap },
  optionCard: {
    ...row,
    width: '100%',
    minHeight: v.rowHeight,
    borderRadius: v.cardRadius,
    paddingHorizontal: v.rowInset,
    paddingVertical: v.squarePadding,
    gap: v.rowGap,
  },
  optionLocked: { opacity: v.lockedOpacity },
  optionText: { flex: 1, gap: v.headerGap / 4 },
  planBadge: {
    ...row,
    borderRadius: v.pillRadius,
    paddingHorizontal: v.headerGap,
    paddingVertical: v.headerGap / 2,
    gap: v.headerGap / 2,
  },
  radio: { ...centred, ...square(v.radioSize), borderRadius: v.pillRadius, borderWidth: v.border },
  radioDot: { ...square(v.radioDotSize), borderRadius: v.pillRadius },
  checkbox: {
    ...centred,
    ...square(v.checkboxSize),
    borderRadius: v.checkboxRadius,
    borderWidth: v.border,
  },
  footer,
  footerBorderless: footer,
  ctaPrimary: mainButton,
  ctaOutline: mainButton,
  ctaGhost: { ...button, minHeight: v.minimumTouch, borderRadius: v.pillRadius },
  full: { flex: 1 },
})
