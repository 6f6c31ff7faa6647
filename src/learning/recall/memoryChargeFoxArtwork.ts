import attentiveGray from '../../../assets/recall/charge/fox-attentive-gray.png'
import attentiveLit from '../../../assets/recall/charge/fox-attentive.png'
import crownedLit from '../../../assets/recall/charge/fox-crowned.png'
import happyLit from '../../../assets/recall/charge/fox-happy.png'

/** The fox in the memory ladder's ring: grey at tier 0, then attentive, happy at 2 and 3, crowned at 4. */
export const MEMORY_CHARGE_FOX_ARTWORK = {
  attentiveGray,
  attentiveLit,
  happyLit,
  crownedLit,
} as const
