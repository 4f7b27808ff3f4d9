import { useMemo } from 'react'
import type { GitLabProject } from '../../../shared/gitlabProjects'
import type { Project } from '../../../shared/jiraProjects'
import type { Ticket } from '../../../shared/jiraTickets'
import { useNewestReply } from '../../foundation/useNewestReply'
import { useSettledText } from '../../foundation/useSettledText'
import { ticketMatchesQuery } from '../../model/ticketMatchesQuery'

export type ResourceTab = 'repo' | 'board' | 'doc' | 'ticket'

interface Lists {
  gitlabProjects: readonly GitLabProject[]
  jiraProjects: readonly Project[]
  tickets: readonly Ticket[]
}

interface Found {
  found: readonly { id: string; label: string }[]
  /** In place of a list that is empty. */
  note?: string
}

const MOST_TICKETS = 20
const OTHER_TERM = 'Try a different search term.'

export function useFoundResources(tab: ResourceTab, query: string, lists: Lists): Found {
  const { gitlabProjects, jiraProjects, tickets } = lists
  const wanted = query.trim()
  const docs = useFoundDocs(tab === 'doc' ? wanted : '')
  const listed = useMemo(
    () => findListed(tab, wanted, { gitlabProjects, jiraProjects, tickets }),
    [tab, wanted, gitlabProjects, jiraProjects, tickets],
  )
  return tab === 'doc' ? docs : listed
}

function useFoundDocs(query: string): Found {
  const settled = useSettledText(query, 200)
  const question = query && settled === query ? query : undefined
  const results = useNewestReply(question, asked =>
    // A search that fails finds nothing.
    window.quartzMill.searchConfluenceDocs(asked).catch(() => []),
  )
  if (!query) return { found: [], note: 'Type to search cached Confluence pages.' }
  if (!results) return { found: [], note: 'Searching…' }
  return {
    found: results.map(({ doc }) => ({ id: doc.id, label: doc.title })),
    note: results.length ? undefined : `No matching docs. ${OTHER_TERM}`,
  }
}

function findListed(
  tab: ResourceTab,
  query: string,
  { gitlabProjects, jiraProjects, tickets }: Lists,
): Found {
  const wanted = query.toLowerCase()
  const holds = (...texts: string[]) => texts.some(text => text.toLowerCase().includes(wanted))
  const listed = (found: { id: string; label: string }[], none: string) => ({
    found,
    note: found.length ? undefined : none,
  })

  if (tab === 'repo') {
    const found = gitlabProjects.filter(({ pathWithNamespace, name }) => holds(pathWithNamespace, name))
    return listed(
      found.map(({ id, pathWithNamespace }) => ({ id, label: pathWithNamespace })),
      gitlabProjects.length
        ? `No matching repos. ${OTHER_TERM}`
        : 'No synced repos. Select GitLab projects to sync from the Repos view first.',
    )
  }
  if (tab === 'board') {
    const found = jiraProjects.filter(({ key, name }) => holds(key, name))
    return listed(
      found.map(({ id, key, name }) => ({ id, label: `${key} — ${name}` })),
      jiraProjects.length
        ? `No matching projects. ${OTHER_TERM}`
        : 'No Jira projects. Connect Jira and sync a project to attach it here.',
    )
  }
  const found = query ? tickets.filter(ticket => ticketMatchesQuery(ticket, query)) : tickets
  return listed(
    found.slice(0, MOST_TICKETS).map(({ id, key, title }) => ({ id, label: `${key}: ${title}` })),
    `No matching tickets. ${OTHER_TERM}`,
  )
}
