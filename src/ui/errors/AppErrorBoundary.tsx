/*
 * Catches errors thrown while the tree below it renders, shows a failure page in its place and
 * reports the error to the debug log and to monitoring. React first asks for the new state, which
 * switches render to the failure page, and calls componentDidCatch after the commit, where the
 * reporting is done.
 */
import { Component } from 'react'
import type { ErrorInfo, ReactNode } from 'react'
import { appEnvironment } from '@/config/appEnvironment'
import { t } from '@/i18n/translator'
import { toError } from '@/lib/errors/toError'
import { debugFail } from '@/lib/telemetry/debugLog'
import { captureFault } from '@/lib/telemetry/monitoring'
import { FailurePage } from './FailurePage'

type AppErrorBoundaryProps = {
  children?: ReactNode
  /** The failure page stands there and can be seen. */
  onErrorLayout?: () => void
}
type AppErrorBoundaryState = { error: Error | null }

const REPORTED_STACK_LENGTH = 500

/** Keeps a screen that cannot be drawn from taking the application with it. */
export class AppErrorBoundary extends Component<AppErrorBoundaryProps, AppErrorBoundaryState> {
  override state: AppErrorBoundaryState = { error: null }

  /**
   * Runs during rendering, so it must stay free of side effects.
   */
  static getDerivedStateFromError(error: unknown): AppErrorBoundaryState {
    return { error: toError(error) }
  }

  override componentDidCatch(error: unknown, info: ErrorInfo): void {
    reportRenderError(toError(error), info.componentStack?.slice(0, REPORTED_STACK_LENGTH))
  }

  /**
   * Retrying clears the error and mounts the children afresh; if they throw again, the page
   * returns and another report is sent.
   */
  override render(): ReactNode {
    if (!this.state.error) return this.props.children
    return (
      <FailurePage
        title={t('界面发生错误，请重试。')}
        onRetry={() => this.setState({ error: null })}
        onLayout={this.props.onErrorLayout}
      />
    )
  }
}

function reportRenderError(error: Error, componentStack: string | undefined): void {
  const env = appEnvironment.name
  debugFail('ui', 'uncaught render error', {
    error,
    reason: error.message,
    name: error.name,
    componentStack,
    env,
    platform: 'android',
    dev: false,
  })
  // The fingerprint has the error's name but not its message, so differing messages under one name
  // share it.
  captureFault({
    domain: 'ui',
    code: 'render_error',
    error,
    level: 'fatal',
    fingerprint: ['ui', 'render_error', error.name],
    tags: { env },
    extra: { componentStack },
  })
}
