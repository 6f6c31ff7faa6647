// The page that shows words without clips, one card at a time.
import { useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import type { TextFeedCard } from '@/course/player/text-feed/textFeedCard'
import { listen, post } from './channel'
import { Icon } from './Icon'
import { Japanese } from './Japanese'
import { startKeyboard } from './keyboard'

const root = createRoot(document.getElementById('page')!)
startKeyboard()

listen(({ card }: { card: TextFeedCard }) => {
  document.documentElement.lang = card.language
  root.render(<TextFeedPage {...card} />)
})

function TextFeedPage({
  word,
  reading,
  meaning,
  explanation,
  position,
  total,
  canSpeak,
  labels,
}: TextFeedCard) {
  useEffect(() => post({ type: 'painted', position }), [position])
  return (
    <>
      <header>
        <button
          className="plain"
          aria-label={labels.exit}
          aria-keyshortcuts="Escape"
          onClick={() => post({ type: 'exit' })}
        >
          <Icon name="close" />
        </button>
        <div className="progress" aria-hidden>
          <i style={{ width: `${(100 * (position + 1)) / total}%` }} />
        </div>
      </header>
      <main key={position} className="card" data-kind="vocabulary">
        <div className="prompt">
          <div className="utterance" data-size="word">
            <div className="said">
              <Japanese text={word} reading={reading} />
              {meaning && <p className="meaning">{meaning}</p>}
            </div>
            <button
              className="speak"
              aria-label={labels.audio}
              aria-keyshortcuts="l"
              disabled={!canSpeak}
              onClick={() => post({ type: 'audio', position })}
            >
              <Icon name="speaker" />
            </button>
          </div>
          {explanation && <p className="text">{explanation}</p>}
        </div>
      </main>
      <footer>
        <button
          className="action"
          aria-keyshortcuts="Enter"
          onClick={() => post({ type: 'next', position })}
        >
          {labels.next}
        </button>
      </footer>
    </>
  )
}
