import { backButton } from '../back-button'
import type { AlertButton, SystemAlert } from './contract'

// The weight is for the faces that stand in for ours, which have no Han characters.
const regular = (size: string) => `400 ${size} var(--font-normal, system-ui)`
const bold = (size: string) => `600 ${size} var(--font-semibold, system-ui)`

const MOST_BUTTONS_IN_A_ROW = 2

// A browser's own dialogs can't name their buttons, so this one is made of the page's dialog element.
export const systemAlert: SystemAlert = (title, message, buttons = [{ text: 'OK' }]) => {
  const dialog = document.createElement('dialog')
  dialog.setAttribute('role', 'alertdialog')
  dialog.setAttribute('aria-label', title)
  Object.assign(dialog.style, {
    margin: 'auto',
    width: 'min(320px, calc(100vw - 48px))',
    padding: '20px',
    border: 'none',
    borderRadius: '16px',
    background: 'var(--color-canvas, Canvas)',
    color: 'var(--color-ink, CanvasText)',
    font: regular('15px/22px'),
    boxShadow: '0 12px 40px rgb(0 0 0 / 0.25)',
  })
  dialog.append(
    element('h2', title, { font: bold('17px/23px') }),
    element('p', message, { margin: '8px 0 16px', whiteSpace: 'pre-line' }),
    buttonRow(buttons, () => dialog.close()),
  )
  const cancel = buttons.find((button) => button.style === 'cancel')
  dialog.addEventListener('cancel', () => cancel?.onPress?.())
  const stopBack = backButton.consume(() => {
    dialog.close()
    cancel?.onPress?.()
  })
  dialog.addEventListener('close', () => {
    stopBack()
    dialog.remove()
  })
  document.body.append(dialog)
  dialog.showModal()
}

function buttonRow(buttons: AlertButton[], close: () => void): HTMLElement {
  const row = element('div', '', {
    display: 'flex',
    flexFlow: buttons.length > MOST_BUTTONS_IN_A_ROW ? 'column' : 'row wrap',
    alignItems: 'flex-end',
    justifyContent: 'flex-end',
    columnGap: '8px',
  })
  for (const { text, style, onPress } of buttons) {
    const button = element('button', text, {
      minHeight: '44px',
      padding: '0 12px',
      border: 'none',
      borderRadius: '12px',
      background: 'transparent',
      color: style === 'destructive' ? 'var(--color-danger, red)' : 'inherit',
      font: (style === 'cancel' ? regular : bold)('15px/22px'),
      cursor: 'pointer',
    })
    button.addEventListener('click', () => {
      close()
      onPress?.()
    })
    row.append(button)
  }
  return row
}

function element(name: string, text: string, style: Partial<CSSStyleDeclaration>): HTMLElement {
  const node = document.createElement(name)
  node.textContent = text
  Object.assign(node.style, style)
  return node
}
