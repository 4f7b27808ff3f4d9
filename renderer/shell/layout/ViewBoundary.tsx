import { Component, type ReactNode } from 'react'
import { EmptyState } from '../../foundation/components/EmptyState'
import { failureText } from '../../foundation/failureText'

/** Keeps a fault in one place from taking the whole page with it, until it is drawn afresh under another key. */
export class ViewBoundary extends Component<{ children: ReactNode }, { failure?: string }> {
  override state: { failure?: string } = {}

  static getDerivedStateFromError(error: unknown) {
    return { failure: failureText(error, 'Something went wrong.') }
  }

  override render() {
    const { failure } = this.state
    return failure ? <EmptyState title="Unable to show this view">{failure}</EmptyState> : this.props.children
  }
}
