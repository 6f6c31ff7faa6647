import createSheet from 'uniwind/components/createOrderedCSSStyleSheet'

/** uniwind 1.14.1 copies the browser's list of rules for each new one. A plain array is copied in no time. */
export default function createOrderedCSSStyleSheet(sheet: CSSStyleSheet | null) {
  if (!sheet) return createSheet(null)
  const cssRules = [...sheet.cssRules]
  return createSheet({
    cssRules,
    insertRule(rule: string, index = 0) {
      sheet.insertRule(rule, index)
      cssRules.splice(index, 0, sheet.cssRules[index]!)
      return index
    },
  })
}
