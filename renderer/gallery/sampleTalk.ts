/*
 * Answers the bridge's assistant and brainstorm calls from one fixed conversation, session and
 * pair of drafts. A sent message runs answer(), which streams a tool event and then the words of
 * ANSWER through tell() to the subscribed listeners, and resolves with a finished message. The
 * listeners and the id counter live at module level, so both chats share them. A screen has to
 * subscribe through onAgentTurnProgress before it sends, since events are not kept for late
 * listeners.
 */
import type {
  AgentChatResult,
  AgentMessage,
  AgentTurnProgress,
  AgentTurnProgressEvent,
} from '../../shared/assistant/assistant'
import type { BrainstormSession, BrainstormTicketDraft } from '../../shared/assistant/brainstorm'
import type { QuartzMillBridge } from '../../shared/contract'
import { defaultPreferences } from '../../shared/workspaces/preferences'
import { pause } from './sampleWork'

/**
 * Minutes are counted from a fixed start, so the timestamps keep their order and are the same on
 * every load: at(5) is 2027-03-09T09:05:00.000Z.
 */
const at = (minute: number) =>
  new Date(Date.parse('2027-03-09T09:00:00.000Z') + minute * 60_000).toISOString()

const ANSWER = `The ledger locked **1,204 accounts** during the fee run and answered 409. The worker took that for a network fault and paid again.

| Ticket | Status | With |
| --- | --- | --- |
| PAY-1482 | In Review | Ines Carvalho |
| PAY-1471 | To Do | Unassigned |

\`\`\`ts
if (reply.status === 409) return readBack(refund.key)
\`\`\`

9f31c07 fixes it, but PAY-1482 does not say when it is done.`

const messages: AgentMessage[] = [
  { id: 'q', role: 'user', content: 'Why did refunds double on Monday?', createdAt: at(0) },
  {
    id: 'a',
    role: 'assistant',
    content: ANSWER,
    createdAt: at(1),
    toolCallsUsed: ['get_ticket_truth', 'search_commits', 'search_commits'],
  },
]

const session: BrainstormSession = {
  id: 'refunds',
  quartzmillWorkspaceId: 'home',
  title: 'Refunds without a phone call',
  status: 'active',
  contextMarkdown:
    '# Refunds without a phone call\n\n- Start with one route\n- Support decides about the rest',
  createdAt: at(0),
  updatedAt: at(5),
}

const draft: BrainstormTicketDraft = {
  id: 'draft',
  sessionId: session.id,
  title: 'Let merchants refund an order themselves',
  descriptionMarkdown: '## Context\nMerchants call us for every refund. Most of them are plain.',
  labels: [],
  status: 'draft',
  sentAt: at(3),
  similarTickets: [{ id: '1', key: 'PAY-1482', title: 'Refund webhook is retried after a 409' }],
  createdAt: at(2),
  updatedAt: at(2),
}

const listeners = new Set<(event: AgentTurnProgressEvent) => void>()
function tell(progress: AgentTurnProgress) {
  // Both chats send through the same answer(), which is not told who asked. Each event therefore
  // goes out under 'workspace' and again under 'brainstorm:refunds', and a listener has to pick
  // its own by turnKey.
  for (const turnKey of ['workspace', `brainstorm:${session.id}`])
    for (const listener of listeners) listener({ turnKey, progress })
}
/**
 * Starts at 2, so the first new answer gets the id '3'. Raising it for each answer keeps repeated
 * answers apart from one another and from 'q' and 'a'.
 */
let last = messages.length

/** Writes the same answer again, a word at a time. */
async function answer(): Promise<AgentChatResult> {
  tell({ kind: 'tool', toolName: 'get_ticket_history', detail: 'PAY-1482' })
  await pause()
  // The lookbehind cuts after each whitespace character and leaves it on the text before it, so
  // the tokens joined together give ANSWER back exactly, with the line breaks its table and code
  // block need. 'The ledger locked' becomes 'The ', 'ledger ' and 'locked'.
  for (const text of ANSWER.split(/(?<=\s)/)) {
    tell({ kind: 'token', text })
    await new Promise(resolve => setTimeout(resolve, 40))
  }
  const id = String(++last)
  // Copies the assistant's entry, so that one must stay second in messages. The new message is not
  // added to the list, and listAgentMessages goes on returning the same two.
  return { message: { ...messages[1]!, id, createdAt: new Date().toISOString() }, toolCallsUsed: [] }
}

export const talkBridge: Partial<QuartzMillBridge> = {
  listAgentMessages: async () => messages,
  listAgentConversations: async () => [],
  listOpenRouterModels: async () => [{ id: 'large', displayName: 'Mistral: Large', supportsTools: true }],
  setAgentSettings: async () => defaultPreferences,
  onAgentTurnProgress: listener => {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
  sendAgentMessage: answer,
  sendBrainstormMessage: answer,
  getBrainstormSession: async () => ({
    session,
    resources: [
      {
        id: 'r',
        sessionId: session.id,
        resourceType: 'confluence_doc',
        resourceId: 'd',
        label: 'Refund rules',
        addedAt: at(0),
      },
    ],
  }),
  listBrainstormMessages: async () => messages,
  listBrainstormDrafts: async () => [
    draft,
    { ...draft, id: 'created', title: 'Say when the money arrives', status: 'created', jiraKey: 'PAY-1502' },
  ],
}

/**
 * The second entry has no annotated type to check against, so 'archived' needs the const assertion
 * to stay a literal instead of widening to string.
 */
export const sampleSessions = [
  session,
  { ...session, id: 'old', title: 'Payouts on public holidays', status: 'archived' as const },
]
