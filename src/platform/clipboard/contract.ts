export type Clipboard = {
  available: boolean
  copy(text: string): Promise<void>
}
