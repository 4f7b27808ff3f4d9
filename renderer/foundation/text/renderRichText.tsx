import { Paperclip } from 'lucide-react'
import type { ReactNode } from 'react'
import { buildMentionPattern } from './buildMentionPattern'
import { replaceMatches } from './replaceMatches'
import { ToolPill } from './ToolPill'

/** What the words of a text open. Keys and SHAs without a handler stay plain. */
export interface RichTextHandlers {
  openTicketKey?: (key: string) => void
  openCommitSha?: (sha: string) => void
  /** The people whose "@" mentions are marked. */
  mentionNames?: readonly string[]
}

const TOOL_NAME = '[a-z][a-z0-9]*(?:_[a-z0-9]+)+'
const WHOLE_TOOL_NAME = new RegExp(`^${TOOL_NAME}$`)
const TICKET_KEY = '[A-Z][A-Z0-9]+-[0-9]+'
const COMMIT_SHA = '[0-9a-f]{7,40}'
const RICH_TOKEN_PATTERN = new RegExp(
  `(?<attachment>\\[attachment(?:: (?<name>[^\\]\\n]*))?\\])|\\b(?:(?<tool>${TOOL_NAME})|(?<key>${TICKET_KEY})|(?<sha>${COMMIT_SHA}))\\b`,
  'g',
)

/** Plain text with its ticket keys, commit SHAs, tool names and mentions drawn as what they are. */
export function renderRichText(
  text: string,
  keyPrefix: string,
  handlers: RichTextHandlers = {},
): ReactNode[] {
  const { mentionNames, ...tokenHandlers } = handlers
  const mentions = mentionNames && getMentionPattern(mentionNames)
  if (!mentions) return renderTokens(text, keyPrefix, tokenHandlers)
  return replaceMatches(
    text,
    keyPrefix,
    text.matchAll(mentions),
    ([mention], key) => (
      <span key={key} className="agent-mention">
        {mention}
      </span>
    ),
    (rest, restPrefix) => renderTokens(rest, restPrefix, tokenHandlers),
  )
}

/** A message of the user's own: nothing in it opens anything. */
export function renderMessageText(text: string, keyPrefix: string): ReactNode[] {
  return renderRichText(text, keyPrefix)
}

export function isToolToken(text: string): boolean {
  return WHOLE_TOOL_NAME.test(text)
}

/** Of a run of hexadecimal digits: without a decimal one it is a word, such as "defaced". */
export function isCommitShaToken(token: string): boolean {
  return /[0-9]/.test(token)
}

function renderTokens(
  text: string,
  keyPrefix: string,
  { openTicketKey, openCommitSha }: RichTextHandlers,
): ReactNode[] {
  return replaceMatches(text, keyPrefix, text.matchAll(RICH_TOKEN_PATTERN), ({ groups }, key) => {
    const { attachment, name, tool, key: ticketKey, sha } = groups!
    if (attachment)
      return (
        <span key={key} className="qm-chip">
          <Paperclip />
          <span className="cut">{name ?? 'Attachment'}</span>
        </span>
      )
    if (tool) return <ToolPill key={key} name={tool} />
    if (ticketKey && openTicketKey) return renderCitation(ticketKey, key, openTicketKey)
    if (sha && openCommitSha && isCommitShaToken(sha)) return renderCitation(sha, key, openCommitSha)
    return undefined
  })
}

function renderCitation(token: string, key: string, open: (token: string) => void): ReactNode {
  return (
    <button key={key} type="button" className="agent-citation" onClick={() => open(token)}>
      {token}
    </button>
  )
}

/** A ticket has hundreds of people to mention, and its comments hundreds of stretches of text. */
const mentionPatterns = new WeakMap<readonly string[], { pattern: RegExp | undefined }>()

function getMentionPattern(names: readonly string[]): RegExp | undefined {
  const known = mentionPatterns.get(names) ?? { pattern: buildMentionPattern(names) }
  mentionPatterns.set(names, known)
  return known.pattern
}
