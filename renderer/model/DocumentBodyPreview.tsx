import { AgentMarkdown } from '../foundation/text/AgentMarkdown'

export function DocumentBodyPreview({ body }: { body: string }) {
  return body.trim() ? <AgentMarkdown content={body} /> : <p className="muted">No content yet.</p>
}
