import type { ReactNode } from 'react'
import { Icon } from './Icon'
import { say } from './texts'

type TopBarProps = {
  leaveLabel: string
  onLeave(): void
  done: number
  total: number
  /** Stands above the bar. */
  children?: ReactNode
}

/** The way out, and how far the learner has come. */
export function TopBar({ leaveLabel, onLeave, done, total, children }: TopBarProps) {
  return (
    <header>
      <button
        className="plain"
        aria-label={leaveLabel}
        aria-keyshortcuts="Escape"
        onClick={onLeave}
      >
        <Icon name="close" />
      </button>
      <div
        className="progress"
        role="progressbar"
        aria-label={say('progress')}
        aria-valuemax={total}
        aria-valuenow={done}
      >
        {children}
        <i style={{ width: `${(100 * done) / total}%` }} />
      </div>
    </header>
  )
}
