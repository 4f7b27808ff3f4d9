/*
 * Lets the user find a repo, board, doc or ticket and attach it to a session. The chosen tab and
 * the query go to `useFoundResources`, which returns the rows to show; clicking one saves it
 * through the back end and passes the saved resource to the parent. The parent's updated
 * `resources` then come back as props and mark the row as attached, while the dialog stays open
 * for more.
 */
import { FileText, GitBranch, SquareKanban, Ticket as TicketIcon } from 'lucide-react'
import { useRef, useState } from 'react'
import type { BrainstormResource, BrainstormResourceType } from '../../../shared/assistant/brainstorm'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { cutText } from '../../../shared/text/cutText'
import { Banner } from '../../foundation/components/Banner'
import { Dialog } from '../../foundation/components/Dialog'
import { EmptyState } from '../../foundation/components/EmptyState'
import { SearchInput } from '../../foundation/components/SearchInput'
import { Spinner } from '../../foundation/components/Spinner'
import { QmTabs } from '../../foundation/controls/QmTabs'
import { TabPanel } from '../../foundation/controls/TabPanel'
import { failureText } from '../../foundation/failureText'
import { ResourceRow } from './ResourceRow'
import { type ResourceTab, useFoundResources } from './useFoundResources'

/**
 * `as const` keeps the ids as literal types, so a selected id fits `ResourceTab` instead of being
 * any string.
 */
const tabs = [
  { id: 'repo', label: 'Repo', icon: GitBranch },
  { id: 'board', label: 'Board', icon: SquareKanban },
  { id: 'doc', label: 'Confluence doc', icon: FileText },
  { id: 'ticket', label: 'Ticket', icon: TicketIcon },
] as const

/**
 * Translates a tab into the type the back end stores. It is used both for saving and for telling
 * which rows are attached, so the two can't drift apart.
 */
const TYPES: Record<ResourceTab, BrainstormResourceType> = {
  repo: 'gitlab_project',
  board: 'jira_project',
  doc: 'confluence_doc',
  ticket: 'ticket',
}

/** The back end refuses longer labels. */
const LONGEST_LABEL = 200

interface BrainstormResourcePickerProps {
  sessionId: string
  /** The resources that are attached already. */
  resources: readonly BrainstormResource[]
  gitlabProjects: readonly GitLabProject[]
  jiraProjects: readonly Project[]
  tickets: readonly Ticket[]
  onAdded: (resource: BrainstormResource) => void
  onClose: () => void
}

export function BrainstormResourcePicker({
  sessionId,
  resources,
  onAdded,
  onClose,
  ...lists
}: BrainstormResourcePickerProps) {
  const [tab, setTab] = useState<ResourceTab>('repo')
  const [query, setQuery] = useState('')
  const [addingId, setAddingId] = useState<string>()
  const [message, setMessage] = useState<string>()
  const field = useRef<HTMLInputElement>(null)
  // Only ids of the open tab's type are collected, because a board and a repo could share an id:
  // an attached board `7` must not mark repo `7`. Returning `[]` from `flatMap` drops the others.
  const attached = new Set(
    resources.flatMap(({ resourceType, resourceId }) => (resourceType === TYPES[tab] ? resourceId : [])),
  )
  // `message`, the failure to attach, is only a default: a failure reported by the hook takes its
  // place in the single banner.
  const { found, searching, none, failure = message } = useFoundResources(tab, query, lists)

  // The type is read from `tab` when the row is clicked, before the wait, so switching tabs during
  // the request doesn't alter what is saved. `onAdded` runs only with the resource the back end
  // returned.
  async function add(resourceId: string, label: string) {
    setAddingId(resourceId)
    setMessage(undefined)
    try {
      onAdded(
        await window.quartzMill.addBrainstormResource({
          sessionId,
          resourceType: TYPES[tab],
          resourceId,
          label: cutText(label, LONGEST_LABEL),
        }),
      )
    } catch (error) {
      setMessage(failureText(error, 'Unable to attach resource.'))
    }
    // Runs after success and failure alike, as the `catch` swallows the error, so the row can be
    // tried again.
    setAddingId(undefined)
  }

  return (
    <Dialog label="Brainstorm" title="Add context" className="resource-picker" onClose={onClose}>
      <div className="resource-picker__tools">
        <QmTabs
          tabs={tabs}
          activeId={tab}
          ariaLabel="Kind of context"
          onSelect={chosen => {
            setTab(chosen)
            // The old query was meant for another kind of resource, so each tab choice starts with
            // an empty one and the field ready for typing.
            setQuery('')
            field.current?.focus()
          }}
        />
        <SearchInput
          ref={field}
          autoFocus
          placeholder={tab === 'doc' ? 'Search Confluence…' : 'Filter…'}
          value={query}
          onChange={setQuery}
        >
          {searching && (
            <span className="resource-picker__searching" role="status">
              <Spinner />
              Searching…
            </span>
          )}
        </SearchInput>
      </div>
      {failure && <Banner tone="bad">{failure}</Banner>}
      <TabPanel tabKey={tab} className="resource-picker__found qm-scroll">
        {none && <EmptyState title={none.title}>{none.hint}</EmptyState>}
        {found.map(({ id, label }) => (
          <ResourceRow
            key={id}
            label={label}
            adding={addingId === id}
            attached={attached.has(id)}
            onClick={() => void add(id, label)}
          />
        ))}
      </TabPanel>
    </Dialog>
  )
}
