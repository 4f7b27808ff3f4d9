/*
 * Shows the docs view, the proposals queue and the new task dialog on generated pages and fixed
 * drafts. Loading the module builds the proposals and installs bridge calls on window.quartzMill
 * that answer with them, so this happens before Section renders. In Section a button picks the
 * page count, which is also the key of Docs: a new count mounts a fresh Docs and drops its
 * selection and loaded bodies. Opening a page fills in its body locally, with no bridge call.
 */
import { useMemo, useState } from 'react'
import type { AgentProposal } from '../../../shared/assistant/proposals'
import type { ConfluenceDocument, DocSummary } from '../../../shared/confluence/confluence'
import { DAY_MS } from '../../../shared/dayMs'
import { ProposalsQueue } from '../../assistant/proposals/ProposalsQueue'
import { Button } from '../../foundation/components/Button'
import { DocsView } from '../../work/docs/DocsView'
import { NewTaskDialog } from '../../work/newTask/NewTaskDialog'
import { pause, sampleTickets } from '../sampleWork'

export const title = 'Docs and drafts'
export const order = 211

const TITLES = [
  'Payout retry policy',
  'How refunds are booked, read back and, where needed, paid again by hand',
  'On call',
  'Settlement calendar 2026',
  'Runbook: the ledger answers 409',
]
/**
 * Markdown with a table, bold text, a heading and a numbered list. The same text serves as draft
 * proposal, as page body and as the generated ticket description.
 */
const BODY = `| Answer | Meaning | What the worker does |
|---|---|---|
| 409 | The refund is booked | Reads it back |
| 5xx | Nobody knows | Waits, and asks with the **same key** |

### By hand

1. Find the refund in the ledger.
2. Write into PAY-1482 what you did.`

/**
 * Derives a page from its index alone, so the same index gives the same page on each call. Index 7
 * wraps to TITLES[2], 'On call', is dated seven DAY_MS before 12 March 2026, and has bodyCached
 * false because 7 % 3 is 1. The modulo lets 500 pages share five titles, while ids stay unique.
 */
const docOf = (index: number): DocSummary => ({
  id: `${index}`,
  title: TITLES[index % TITLES.length]!,
  source: { providerId: 'confluence', externalId: `${index}`, url: 'https://northgate.example/wiki' },
  spaceId: 'PAYDOC',
  updatedAt: new Date(Date.UTC(2026, 2, 12) - index * DAY_MS).toISOString(),
  bodyCached: index % 3 === 0,
})

const [ticket] = sampleTickets()
/**
 * The fields are spread last, so they override the defaults: 'update' replaces both kind and
 * contentMarkdown, whereas 'draft' keeps doc_draft and BODY.
 */
const proposalOf = (id: string, fields: Partial<AgentProposal>): AgentProposal => ({
  id,
  kind: 'doc_draft',
  contentMarkdown: BODY,
  state: 'pending',
  createdAt: '2026-03-10T14:02:00.000Z',
  updatedAt: '2026-03-10T14:02:00.000Z',
  ...fields,
})
/**
 * The first targets an existing ticket and carries its description plus one more line. The second
 * names a space and already has a sentAt while its state is still pending.
 */
const proposals = [
  proposalOf('update', {
    kind: 'ticket_update',
    targetId: ticket!.id,
    targetLabel: `${ticket!.key} ${ticket!.title}`,
    contentMarkdown: `${ticket!.description.body}\n\nDone when a 409 is read back.`,
    rationale: 'The description lacks the steps that Priya and Tomasz agreed on in the comments.',
  }),
  proposalOf('draft', {
    title: 'Payout retry policy',
    spaceKey: 'PAYDOC',
    rationale: 'Nobody could say how often a payout is sent again.',
    sentAt: '2026-03-10T14:05:00.000Z',
  }),
]

// Runs at load and keeps whatever the object held before, replacing just the calls named here.
Object.assign(window, {
  quartzMill: {
    ...window.quartzMill,
    listAgentProposals: async () => proposals,
    // Rejects after the pause, so applying a proposal shows the waiting state first and then the
    // failure, and it does so on each attempt.
    async applyAgentProposal() {
      await pause()
      throw new Error('Confluence did not answer. The draft may be there: look before you apply it again.')
    },
    getBrainstormCreateMetadata: async () => [{ id: 'story', name: 'Story' }],
    async draftJiraTicketDescription() {
      await pause()
      return { description: BODY }
    },
  },
})

export function Section() {
  const [count, setCount] = useState(TITLES.length)
  const [creating, setCreating] = useState(false)
  // Held for the life of the section, so the queue gets the same array when the count or the
  // dialog changes.
  const tickets = useMemo(() => sampleTickets(), [])
  return (
    <>
      <div className="gallery__line">
        {[0, 1, TITLES.length, 500].map(choice => (
          <Button key={choice} small aria-pressed={count === choice} onClick={() => setCount(choice)}>
            {choice} pages
          </Button>
        ))}
        <Button small onClick={() => setCreating(true)}>
          New task
        </Button>
      </div>
      <div className="gallery__view">
        <Docs key={count} count={count} />
      </div>
      <div className="gallery__frame">
        <ProposalsQueue tickets={tickets} onProposalResolved={() => {}} onNews={() => {}} />
      </div>
      {creating && (
        <NewTaskDialog
          draftKey="gallery"
          jiraProjects={[
            {
              id: 'pay',
              key: 'PAY',
              name: 'Payments Core',
              providerId: 'jira',
              source: { providerId: 'jira', externalId: '1', url: '' },
              selected: true,
            },
          ]}
          defaultProjectId="pay"
          onCancel={() => setCreating(false)}
          onCreate={async () => {
            // The dialog stays mounted during the pause and goes away once it is over.
            await pause()
            setCreating(false)
          }}
        />
      )}
    </>
  )
}

function Docs({ count }: { count: number }) {
  // Keeps the array stable while pages are opened; 500 summaries are not rebuilt on each
  // selection.
  const docs = useMemo(() => Array.from({ length: count }, (_, index) => docOf(index)), [count])
  const [documentsById, setDocuments] = useState<Record<string, ConfluenceDocument>>({})
  // Matches the id of docOf(0). With a count of 0 no page has this id, and the lookup in
  // documentsById gives undefined.
  const [selectedDocId, select] = useState('0')
  return (
    <DocsView
      docs={docs}
      documentsById={documentsById}
      activeSpaceId="PAYDOC"
      selectedDocId={selectedDocId}
      selectedDocument={documentsById[selectedDocId]}
      docState="idle"
      docMessage="Loaded 25 Confluence pages; 9 bodies loaded."
      jiraConnected
      onRefreshDocs={() => {}}
      onSearchDocs={async () => []}
      onSelectDoc={id => {
        // The assertion holds as long as the view passes back an id from docs; an unknown id would
        // leave doc undefined.
        const doc = docs.find(each => each.id === id)!
        // Copies the record and adds one entry, so pages opened earlier keep their bodies. Until a
        // page has been selected here, selectedDocument is undefined, and that includes page '0'
        // at the start.
        setDocuments({
          ...documentsById,
          [id]: { ...doc, body: { format: 'markdown', body: BODY }, version: 1 },
        })
        select(id)
      }}
      onAskAgent={() => {}}
      onBrainstorm={() => {}}
    />
  )
}
