import type { WithRuby } from '@/course/model/CourseCard'
import { Japanese } from '../Japanese'
import { digitOf } from '../keyboard'

type TilesProps = {
  tokens: readonly (WithRuby & { id: string; reading?: string })[]
  usedIds: readonly string[]
  locked: boolean | undefined
  onTap(tokenId: string): void
}

/** A tile that is in use leaves its shadow, so that the others stay where they are. */
export function Tiles({ tokens, usedIds, locked, onTap }: TilesProps) {
  return (
    <div className="tiles">
      {tokens.map((token, index) => {
        const used = usedIds.includes(token.id)
        return (
          <button
            key={token.id}
            className="tile"
            aria-hidden={used}
            aria-keyshortcuts={digitOf(index)}
            disabled={used || locked}
            onClick={() => onTap(token.id)}
          >
            <Japanese {...token} />
          </button>
        )
      })}
    </div>
  )
}
