import { Component, type ReactNode } from 'react'
import { EmptyState } from '../../foundation/components/EmptyState'
import { failureText } from '../../foundation/failureText'

interface ViewBoundaryProps {
  children: ReactNode
  /** What takes the place of it all after a fault. */
  renderFailure?: (failure: string) => ReactNode
}

/** Keeps a fault in one place from taking the whole page with it, until it is drawn afresh under another key. */
export class ViewBoundary extends Component<ViewBoundaryProps, { failure?: string }> {
  override state: { failure?: string } = {}

  static getDerivedStateFromError(error: unknown) {
    return { failure: failureText(error, 'Something went wrong.') }
  }

  override render() {
    const { failure } = this.state
    const { children, renderFailure = renderEmptyView } = this.props
    return failure ? renderFailure(failure) : children
  }
}

function renderEmptyView(failure: string): ReactNode {
  return <EmptyState title="Unable to show this view">{failure}</EmptyState>
}
