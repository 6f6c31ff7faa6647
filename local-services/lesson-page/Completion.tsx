import { useEffect, useState, type CSSProperties } from 'react'
import type { CourseAttempt } from '@/course/model/courseAttempt'
import { ExitSheet } from './ExitSheet'
import { Heading } from './Heading'
import { useHost } from './host'
import { say } from './texts'

const CONFETTI = 28
/** With fewer right answers, praise would sound like mockery. */
const GOOD_RUN = 0.6
/** When the figures have popped up. */
const STATS_MS = 900

/** Saves the run, and lets the learner go once that is done, or after a question when it can't be. */
export function Completion({ attempt }: { attempt: CourseAttempt }) {
  const host = useHost()
  const { lesson, canPractice } = host.environment
  const [status, setStatus] = useState<'saving' | 'saved' | 'failed'>('saving')
  const [leaving, setLeaving] = useState(false)
  const { results, studyMs } = attempt
  const accuracy = results.length > 0 ? results.filter(Boolean).length / results.length : undefined
  const perfect = accuracy === 1
  const hard = accuracy !== undefined && accuracy < GOOD_RUN

  useEffect(() => {
    if (status !== 'saving') return
    host.request('complete', attempt).then(
      () => setStatus('saved'),
      () => setStatus('failed'),
    )
  }, [host, attempt, status])

  useEffect(() => {
    host.cue(perfect ? 'perfect' : 'normal')
    const timer = setTimeout(() => host.cue(results.length > 0 ? 'stats_pair' : 'stats'), STATS_MS)
    return () => clearTimeout(timer)
  }, [host, perfect, results])

  const leave = (destination?: string) => void host.request('exit', { destination }).catch(() => {})
  return (
    <>
      <main className="completion">
        {!hard && (
          <div className="confetti" aria-hidden>
            {Array.from({ length: CONFETTI }, (_, index) => (
              <i key={index} style={confettiStyle(index)} />
            ))}
          </div>
        )}
        <img src={`assets/fox-${hard ? 'attentive' : 'cheering'}.png`} alt="" />
        <Heading>{say(hard ? 'hard' : perfect ? 'perfect' : 'finished')}</Heading>
        <p className="note">{hard ? say('hardNote') : lesson.title}</p>
        <dl>
          {accuracy !== undefined && (
            <div className="accuracy">
              <dt>{say('accuracy')}</dt>
              <dd>{Math.round(100 * accuracy)}%</dd>
            </div>
          )}
          <div>
            <dt>{say('time')}</dt>
            <dd>{minutesAndSeconds(studyMs)}</dd>
          </div>
        </dl>
      </main>
      <footer>
        {status === 'failed' && (
          <>
            <p className="trouble" role="alert">
              {say('notSaved')}
            </p>
            <button
              className="action secondary"
              aria-keyshortcuts="Escape"
              onClick={() => setLeaving(true)}
            >
              {say('leave')}
            </button>
          </>
        )}
        {canPractice && status !== 'failed' && (
          <button
            className="action secondary"
            disabled={status !== 'saved'}
            onClick={() => leave('practice')}
          >
            {say('practise')}
          </button>
        )}
        <button
          className="action"
          aria-keyshortcuts="Enter"
          disabled={status === 'saving'}
          onClick={() => (status === 'saved' ? leave() : setStatus('saving'))}
        >
          {say(status === 'failed' ? 'saveAgain' : 'continue')}
        </button>
      </footer>
      {leaving && <ExitSheet onStay={() => setLeaving(false)} />}
    </>
  )
}

/** Spread by the golden angle, which looks random and leaves no gaps. */
function confettiStyle(index: number): CSSProperties {
  return {
    '--angle': `${index * 137.5}deg`,
    '--reach': `${110 + ((index * 37) % 90)}px`,
  } as CSSProperties
}

function minutesAndSeconds(milliseconds: number): string {
  const seconds = Math.round(milliseconds / 1000)
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}
