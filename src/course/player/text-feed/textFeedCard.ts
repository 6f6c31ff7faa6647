/** What the text-feed page draws. */
export type TextFeedCard = {
  word: string
  reading?: string
  meaning?: string
  explanation?: string
  language: string
  position: number
  total: number
  canSpeak: boolean
  labels: { next: string; close: string; exit: string; audio: string }
}
