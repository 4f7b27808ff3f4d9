/*
 * Shows a document's text, or a note when it is blank.
 */
import { WrittenText } from '../foundation/text/WrittenText'

export function DocumentBodyPreview({ body }: { body: string }) {
  return body.trim() ? <WrittenText content={body} /> : <p className="muted">No content yet.</p>
}
