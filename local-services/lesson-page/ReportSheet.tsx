import { useState, type FormEvent } from 'react'
import { useHost } from './host'
import { Sheet } from './Sheet'
import { say } from './texts'

const PROBLEMS = [
  'answer_should_be_accepted',
  'audio_problem',
  'translation_problem',
  'other',
] as const
const LONGEST_EXPLANATION = 2000

export function ReportSheet({ about, onClose }: { about: object; onClose(sent: boolean): void }) {
  const host = useHost()
  const [problems, setProblems] = useState<readonly string[]>([])
  const [status, setStatus] = useState<'editing' | 'sending' | 'failed'>('editing')

  const toggle = (problem: string) =>
    setProblems(
      problems.includes(problem)
        ? problems.filter((other) => other !== problem)
        : [...problems, problem],
    )
  function send(event: FormEvent<HTMLFormElement>): void {
    event.preventDefault()
    const explanation = new FormData(event.currentTarget).get('explanation')
    setStatus('sending')
    host.request('report', { ...about, problems, explanation }).then(
      () => onClose(true),
      () => setStatus('failed'),
    )
  }

  return (
    <Sheet label={say('report')} onClose={() => onClose(false)}>
      <form onSubmit={send}>
        <h2>{say('report')}</h2>
        {PROBLEMS.map((problem) => (
          <label key={problem}>
            <input
              type="checkbox"
              checked={problems.includes(problem)}
              onChange={() => toggle(problem)}
            />
            {say(problem)}
          </label>
        ))}
        <textarea
          name="explanation"
          rows={2}
          maxLength={LONGEST_EXPLANATION}
          aria-label={say('details')}
          placeholder={say('details')}
        />
        {status === 'failed' && (
          <p className="trouble" role="alert">
            {say('notSent')}
          </p>
        )}
        <button className="action" disabled={problems.length === 0 || status === 'sending'}>
          {say('send')}
        </button>
        <button type="button" className="action secondary" onClick={() => onClose(false)}>
          {say('cancel')}
        </button>
      </form>
    </Sheet>
  )
}
