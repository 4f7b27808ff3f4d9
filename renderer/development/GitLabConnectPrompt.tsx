import { EmptyState } from '../foundation/components/EmptyState'

/** Stands in place of a tab while GitLab is not connected. */
export function GitLabConnectPrompt({ message }: { message: string }) {
  return (
    <section className="development-prompt">
      <EmptyState>{message}</EmptyState>
    </section>
  )
}
