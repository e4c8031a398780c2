// Keeps a failure to draw one thing from taking the rest of the page with it.
import { Component, type ReactNode } from 'react'
import { log } from '../core/log'
import { classNames } from './classNames'

export class ErrorBoundary extends Component<{ fallback: ReactNode; children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false }

  static getDerivedStateFromError() {
    return { hasFailed: true }
  }

  override componentDidCatch(error: unknown) {
    log.error('Rendering failed', error)
  }

  override render() {
    return this.state.hasFailed ? this.props.fallback : this.props.children
  }
}

export function RenderError({ as: Element }: { as: 'li' | 'section' }) {
  return (
    <Element className={classNames('error-boundary', Element === 'section' && 'error-boundary--section')}>
      <h2>Rendering error!</h2>
      <p>
        This content failed to render correctly, a detailed error report has been logged for our team to investigate.
      </p>
    </Element>
  )
}
