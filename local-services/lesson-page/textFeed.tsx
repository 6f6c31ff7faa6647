// The page that shows words without clips, one card at a time.
import { useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import type { TextFeedCard } from '@/course/player/text-feed/textFeedCard'
import { listen, post } from './channel'
import { Heading } from './Heading'
import { Icon } from './Icon'
import { Japanese, sizeOf } from './Japanese'
import { startKeyboard } from './keyboard'
import { TopBar } from './TopBar'

const root = createRoot(document.getElementById('page')!)
// Lets the keys named in `aria-keyshortcuts` work: "l" for the sound, unless its button is
// disabled, and Enter for the next word.
startKeyboard()

// Listening also tells the application that cards can come, so the root has to exist by now.
listen(({ card }: { card: TextFeedCard }) => {
  document.documentElement.lang = card.language
  // Renders into the same root again, so the page component stays mounted from card to card. Only
  // `main`, keyed by position, is built anew.
  root.render(<TextFeedPage {...card} />)
})

/**
 * Keeps no state: the buttons only post what the learner wants, and the view changes when another
 * card arrives. Positions count from 0, so the card at position 0 fills the bar to 1 of `total`.
 */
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
  // Runs after the card is in the document, and again only for a new position.
  useEffect(() => post({ type: 'painted', position }), [position])
  return (
    <>
      <TopBar
        leaveLabel={labels.exit}
        onLeave={() => post({ type: 'exit' })}
        done={position + 1}
        total={total}
      />
      <main key={position} className="card" data-kind="vocabulary">
        <div className="prompt">
          <div className="utterance" data-size={sizeOf(word)}>
            <div className="said">
              <Heading>
                <Japanese text={word} reading={reading} />
              </Heading>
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
