import { Image, Paperclip } from 'lucide-react'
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
  /** What ticket keys begin with here. Without it, every word of their form counts as one. */
  projectKeys?: ReadonlySet<string>
  /** Words with "_" and addresses stay as they are, and a number alone is no commit. */
  asWritten?: boolean
}

const TOOL_NAME = '[a-z][a-z0-9]*(?:_[a-z0-9]+)+'
const WHOLE_TOOL_NAME = new RegExp(`^${TOOL_NAME}$`)
const TICKET_KEY = '[A-Z][A-Z0-9]+-[0-9]+'
const COMMIT_SHA = '[0-9a-f]{7,40}'
// Names hold no "[", and the parts of addresses below have a longest length. Without such limits, each of the many places
// in a long text where one might begin would be searched to the text's end.
const RICH_TOKEN_PATTERN = new RegExp(
  `\\[(?<enclosed>attachment|image)(?:: (?<name>[^[\\]\\n]*))?\\]|\\b(?:(?<tool>${TOOL_NAME})|(?<key>${TICKET_KEY})|(?<sha>${COMMIT_SHA}))\\b(?<end>[),.:;!?]+)?`,
  'g',
)
/** The addresses of pages and of mailboxes. */
const ADDRESS = /\b(?:[a-z][a-z0-9+.-]{0,30}:\/\/|www\.|[\w.+-]{1,64}@(?=[\w-]+\.[a-z]))[^\s<>"]+/gi

/** Plain text with its ticket keys, commit SHAs, tool names and mentions drawn as what they are. */
export function renderRichText(
  text: string,
  keyPrefix: string,
  handlers: RichTextHandlers = {},
): ReactNode[] {
  if (!handlers.asWritten) return renderWords(text, keyPrefix, handlers)
  return replaceMatches(
    text,
    keyPrefix,
    text.matchAll(ADDRESS),
    ([address]) => address,
    (rest, restPrefix) => renderWords(rest, restPrefix, handlers),
  )
}

function renderWords(
  text: string,
  keyPrefix: string,
  { mentionNames, ...tokenHandlers }: RichTextHandlers,
): ReactNode[] {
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

/** Whether a run of hexadecimal digits may name a commit. Without a decimal digit it is a word, such as "defaced". */
export function isCommitShaToken(token: string): boolean {
  return /[0-9]/.test(token)
}

function renderTokens(
  text: string,
  keyPrefix: string,
  { openTicketKey, openCommitSha, projectKeys, asWritten }: RichTextHandlers,
): ReactNode[] {
  return replaceMatches(text, keyPrefix, text.matchAll(RICH_TOKEN_PATTERN), ({ groups }, key) => {
    const { enclosed, name, tool, key: ticketKey, sha, end } = groups!
    if (enclosed)
      return (
        <span key={key} className="qm-chip">
          {enclosed === 'image' ? <Image /> : <Paperclip />}
          <span className="cut">{name ?? (enclosed === 'image' ? 'Image' : 'Attachment')}</span>
        </span>
      )
    if (tool) return asWritten ? undefined : endWith(end, key, <ToolPill key={key} name={tool} />)
    if (ticketKey) {
      const isKnown = !projectKeys || projectKeys.has(ticketKey.slice(0, ticketKey.indexOf('-')))
      return openTicketKey && isKnown
        ? endWith(end, key, renderCitation(ticketKey, key, openTicketKey))
        : undefined
    }
    const isCommit = sha && isCommitShaToken(sha) && (!asWritten || /[a-f]/.test(sha))
    return isCommit && openCommitSha ? endWith(end, key, renderCitation(sha, key, openCommitSha)) : undefined
  })
}

/** Keeps the punctuation after a button on its line. The next one would begin with a comma otherwise. */
function endWith(end: string | undefined, key: string, piece: ReactNode): ReactNode {
  if (!end) return piece
  return (
    <span key={key} className="rich-text__unbroken">
      {piece}
      {end}
    </span>
  )
}

function renderCitation(token: string, key: string, open: (token: string) => void): ReactNode {
  return (
    <button key={key} type="button" className="agent-citation" onClick={() => open(token)}>
      {token}
    </button>
  )
}

/**
 * Each list of names has its pattern made once: a ticket may have hundreds of people to mention, and its comments
 * hundreds of pieces of text to find them in.
 */
const mentionPatterns = new WeakMap<readonly string[], { pattern: RegExp | undefined }>()

function getMentionPattern(names: readonly string[]): RegExp | undefined {
  const known = mentionPatterns.get(names) ?? { pattern: buildMentionPattern(names) }
  mentionPatterns.set(names, known)
  return known.pattern
}
