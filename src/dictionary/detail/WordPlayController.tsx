/*
 * Ties the play button of a word to the feed of its identity, and disables the button when
 * `asPublicId` gives no id.
 */
import { useLearningActions } from '@/learning/app/LearningFlow'
import { asPublicId } from '@/lib/ids/publicIds'
import { WordPlayButton } from './WordPlayButton'

type WordPlayControllerProps = {
  identityId: string
  word: string
  /** Just before the feed opens. */
  onOpen?: () => void
}

export function WordPlayController({ word, onOpen, ...props }: WordPlayControllerProps) {
  const { openFeed } = useLearningActions()
  const identityId = asPublicId('idn_', props.identityId)
  // Checking the id again narrows its type for `openFeed`.
  const open = () => identityId && void openFeed({ identityId }, onOpen)
  return <WordPlayButton word={word} disabled={!identityId} onPress={open} />
}
