export type TargetHeaderMeasures = {
  headline: string
  baseForm?: string | null
  meaning?: string | null
  availableWidth: number
  heroFontSize: number
  compactHeroFontSize: number
  badgeFontSize: number
  /** Taken by what stands beside the headline. */
  chromeWidth: number
}

export type TargetHeaderFit = {
  showBaseBadge: boolean
  badgeLabel: string | null
  heroCompact: boolean
  heroExtraCompact: boolean
}

const BADGE_PADDING = 16
const BADGE_SHARE = 0.46
const MEANING_RESERVE = 104
const GAP = 8
const SURU = 'する'

/** How small the headline has to be, and whether its dictionary form still fits beside the meaning. */
export function resolveTargetHeaderFit(measures: TargetHeaderMeasures): TargetHeaderFit {
  const { heroFontSize, compactHeroFontSize, badgeFontSize, chromeWidth } = measures
  const headline = measures.headline.trim()
  const baseForm = measures.baseForm?.trim() ?? ''
  const rowWidth = Math.max(180, measures.availableWidth)
  const headlineWidth = Math.max(120, rowWidth - chromeWidth)
  const heroCompact = estimateTextWidth(headline, heroFontSize) > headlineWidth
  const heroExtraCompact = estimateTextWidth(headline, compactHeroFontSize) > headlineWidth

  if (baseForm === '' || baseForm === headline) {
    return { showBaseBadge: false, badgeLabel: null, heroCompact, heroExtraCompact }
  }
  const beside = measures.meaning?.trim() ? GAP + MEANING_RESERVE : 0
  const fits = (label: string) => {
    const width = estimateTextWidth(label, badgeFontSize) + BADGE_PADDING
    return width <= BADGE_SHARE * rowWidth && width + beside <= rowWidth
  }
  if (!heroExtraCompact && fits(baseForm)) {
    return { showBaseBadge: true, badgeLabel: baseForm, heroCompact, heroExtraCompact }
  }
  // 勉強して from 勉強する: what matters is that it is a する verb, and that is short enough to say.
  const stem = baseForm.endsWith(SURU) ? baseForm.slice(0, -SURU.length) : ''
  const label = `〜${SURU}`
  const shortened = stem.length >= 3 && headline.startsWith(stem) && fits(label)
  return {
    showBaseBadge: shortened,
    badgeLabel: shortened ? label : null,
    heroCompact: true,
    heroExtraCompact,
  }
}

const NARROW_KANA = new Set('ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮー')
const FULL_WIDTH = /^[\u2E80-\u9FFF\uF900-\uFAFF\uFE30-\uFE6F\uFF00-\uFFEF]$/

/** Good enough to choose a size before the text is laid out. */
function estimateTextWidth(text: string, fontSize: number): number {
  let share = 0
  for (const character of text) {
    share += NARROW_KANA.has(character) ? 0.86 : FULL_WIDTH.test(character) ? 0.98 : 0.6
  }
  return share * fontSize
}
