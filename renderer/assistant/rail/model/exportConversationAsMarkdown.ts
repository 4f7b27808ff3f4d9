/*
 * Turns a conversation into Markdown text and saves it through a temporary link that is clicked in
 * code. The text and the file name are built by functions without side effects, so they can be
 * tested without a page.
 */
import type { AgentMessage } from '../../../../shared/assistant/assistant'
import { formatToolCallsUsed } from '../../chat/formatToolCallsUsed'

/** Downloads the conversation as a Markdown file. */
export function exportConversationAsMarkdown(title: string, messages: readonly AgentMessage[]): void {
  const url = URL.createObjectURL(new Blob([writeConversation(title, messages)], { type: 'text/markdown' }))
  const link = document.createElement('a')
  link.href = url
  link.download = nameFile(title)
  link.click()
  // The download reads the blob only after the click event has ended.
  setTimeout(() => URL.revokeObjectURL(url), 60_000)
}

export function writeConversation(title: string, messages: readonly AgentMessage[]): string {
  const lines = [`# ${title}`, '']
  for (const { role, content, createdAt, toolCallsUsed = [] } of messages) {
    // System messages are not part of what the user and the assistant said.
    if (role === 'system') continue
    const who = role === 'user' ? 'You' : 'Assistant'
    lines.push(`## ${who} — ${new Date(createdAt).toLocaleString()}`, '', content, '')
    if (toolCallsUsed.length) lines.push(`_Data sources: ${formatToolCallsUsed(toolCallsUsed)}_`, '')
  }
  return lines.join('\n')
}

export function nameFile(title: string): string {
  // Punctuation goes before spaces become hyphens, so “März/April” ends up as “märzapril” in one
  // word.
  const name = title
    .replace(/[^\p{L}\p{N}_\s-]/gu, '')
    .trim()
    .replace(/\s+/g, '-')
    .toLowerCase()
  // A title such as “?!” leaves nothing over.
  return `${name || 'conversation'}.md`
}
