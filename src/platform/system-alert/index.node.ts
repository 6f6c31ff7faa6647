import type { AlertButton, SystemAlert } from './contract'

type ShownAlert = { title: string; message: string; buttons?: AlertButton[] }

/** Every dialog that was shown, in order. */
export const shownAlerts: ShownAlert[] = []

export const systemAlert: SystemAlert = (title, message, buttons) =>
  void shownAlerts.push({ title, message, buttons })

/** Presses a button of the dialog that was shown last. */
export function pressAlertButton(text: string): void {
  const button = shownAlerts.at(-1)?.buttons?.find((one) => one.text === text)
  if (!button) throw new Error(`The dialog has no button "${text}".`)
  button.onPress?.()
}
