/*
 * Draws the learner's laid words above the pool of tiles. The row comes from `answer.order` and
 * both places send the same `toggle-token` action through `act`, so the component keeps no state
 * of its own.
 */
import type { WordOrderActivity } from '@/course/model/CourseCard'
import { Japanese } from '../Japanese'
import { say } from '../texts'
import type { AnswerProps } from './Card'
import { Tiles } from './Tiles'

export function WordOrder({
  activity: { tokens, prefix, suffix },
  answer,
  act,
}: AnswerProps<WordOrderActivity>) {
  // Without an answer yet the row is empty, and the suffix stays away until a word is laid.
  const order = answer?.order ?? []
  const toggle = (tokenId: string) => act({ type: 'toggle-token', tokenId })
  return (
    <>
      <div className="laid" role="group" aria-label={say('yourAnswer')}>
        {prefix && <Japanese text={prefix} />}
        {order.map((id) => (
          <button
            key={id}
            className="tile"
            aria-keyshortcuts={id === order.at(-1) ? 'Backspace' : undefined}
            disabled={answer?.submitted}
            onClick={() => toggle(id)}
          >
            <Japanese text={tokens.find((token) => token.id === id)?.text ?? ''} />
          </button>
        ))}
        {suffix && order.length > 0 && <Japanese text={suffix} />}
      </div>
      <Tiles tokens={tokens} usedIds={order} locked={answer?.submitted} onTap={toggle} />
    </>
  )
}
