/*
 * Turns one draft, or a session's whole list, into Markdown with headings that both builders
 * share.
 */
import type { BrainstormTicketDraft } from '../../../../shared/assistant/brainstorm'

export function buildBrainstormDraftMarkdown(draft: BrainstormTicketDraft): string {
  return `${writeHeading(draft)}\n\n${draft.descriptionMarkdown.trim()}\n`
}

export function buildBrainstormDraftsMarkdown(
  sessionTitle: string,
  drafts: readonly BrainstormTicketDraft[],
): string {
  const lines = [`# Ticket drafts — ${sessionTitle}`, '']
  for (const draft of drafts) {
    const description = draft.descriptionMarkdown.trim()
    // A blank description adds neither its line nor a spacer, so two headings stay one empty line
    // apart.
    lines.push(writeHeading(draft), '', ...(description ? [description, ''] : []))
  }
  return `${lines.join('\n').trimEnd()}\n`
}

function writeHeading({ title, status, jiraKey }: BrainstormTicketDraft): string {
  return status === 'created' && jiraKey ? `## ${jiraKey} — ${title}` : `## ${title}`
}
