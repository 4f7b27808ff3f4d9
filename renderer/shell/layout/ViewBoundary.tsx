import { Component, type ReactNode } from 'react'
import { Button } from '../../foundation/components/Button'
import { EmptyState } from '../../foundation/components/EmptyState'
import { failureText } from '../../foundation/failureText'

interface ViewBoundaryProps {
  children: ReactNode
  /** Draws what takes the place of the children after a fault. */
  renderFailure?: (failure: string) => ReactNode
}

/** Keeps a fault in one place from taking the whole page with it, until it is drawn afresh. */
export class ViewBoundary extends Component<ViewBoundaryProps, { failure?: string }> {
  override state: { failure?: string } = {}

  static getDerivedStateFromError(error: unknown) {
    return { failure: failureText(error, 'Something went wrong.') }
  }

  override render() {
    const { failure } = this.state
    const { children, renderFailure } = this.props
    if (!failure) return children
    if (renderFailure) return renderFailure(failure)
    return (
      <EmptyState
        title="Unable to show this view"
        actions={<Button onClick={() => this.setState({ failure: undefined })}>Try again</Button>}
      >
        {failure}
      </EmptyState>
    )
  }
}
