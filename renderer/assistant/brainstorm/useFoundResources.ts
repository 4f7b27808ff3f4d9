/*
 * Finds what can be attached under the chosen tab and shapes it as one `Found`, whichever source
 * it comes from. Repos, boards and tickets are filtered in memory from the lists passed in, while
 * docs are searched through `window.quartzMill` once the typed text has settled. Both paths run on
 * each render, since hooks can't be called conditionally, and the tab decides which result is
 * returned.
 */
import { useMemo } from 'react'
import type { DocSearchResult } from '../../../shared/confluence/confluence'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { failureText } from '../../foundation/failureText'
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
  searching?: boolean
  /** The words that stand in place of an empty list. */
  none?: { title: string; hint: string }
  failure?: string
}

interface FoundDocs {
  /** The text that these results were searched for. */
  asked: string
  results: readonly DocSearchResult[]
  failure?: string
}

const MOST_TICKETS = 20
const noMatching = (things: string) => ({
  title: `No matching ${things}`,
  hint: 'Try a different search term.',
})

export function useFoundResources(tab: ResourceTab, query: string, lists: Lists): Found {
  // Taken apart so that the memo below depends on the three arrays and not on the `lists` object,
  // which a caller may build anew on each render.
  const { gitlabProjects, jiraProjects, tickets } = lists
  const wanted = query.trim()
  // On other tabs the doc search gets an empty query, which keeps it idle.
  const docs = useFoundDocs(tab === 'doc' ? wanted : '')
  const listed = useMemo(
    () => findListed(tab, wanted, { gitlabProjects, jiraProjects, tickets }),
    [tab, wanted, gitlabProjects, jiraProjects, tickets],
  )
  return tab === 'doc' ? docs : listed
}

function useFoundDocs(query: string): Found {
  // The settled text may lag behind the query. An emptied query therefore counts at once and asks
  // for nothing.
  const settled = useSettledText(query, 200)
  // The last results stay until the next ones are there, so that nothing jumps while somebody types.
  const reply: FoundDocs | undefined = useNewestReply(
    (query && settled) || undefined,
    async asked => {
      try {
        return { asked, results: await window.quartzMill.searchConfluenceDocs(asked) }
      } catch (error) {
        const failure = failureText(error, 'Unable to search Confluence docs.')
        // A failure is returned as a reply and not thrown, so the results found before stay listed
        // beside its text.
        return { asked, results: reply?.results ?? [], failure }
      }
    },
    { keepLast: true },
  )
  if (!query)
    return {
      found: [],
      none: { title: 'Search Confluence docs', hint: 'Type to search cached Confluence pages.' },
    }
  // Kept results may belong to an older query: with results for “ref” and “refund” typed,
  // `searching` is true. Before the first reply `asked` is undefined, which also counts as
  // searching, and “No matching docs” waits for a reply without failure.
  const { asked, results = [], failure } = reply ?? {}
  return {
    found: results.map(({ doc }) => ({ id: doc.id, label: doc.title })),
    searching: asked !== query,
    none: reply && !failure && !results.length ? noMatching('docs') : undefined,
    failure,
  }
}

function findListed(
  tab: ResourceTab,
  query: string,
  { gitlabProjects, jiraProjects, tickets }: Lists,
): Found {
  // Each text includes the empty string, so an empty query lists all repos or boards.
  const wanted = query.toLowerCase()
  const matches = (...texts: string[]) => texts.some(text => text.toLowerCase().includes(wanted))
  const listed = (found: Found['found'], none: Found['none']) => ({
    found,
    none: found.length ? undefined : none,
  })

  if (tab === 'repo') {
    const found = gitlabProjects.filter(({ pathWithNamespace, name }) => matches(pathWithNamespace, name))
    return listed(
      found.map(({ id, pathWithNamespace }) => ({ id, label: pathWithNamespace })),
      gitlabProjects.length
        ? noMatching('repos')
        : { title: 'No synced repos', hint: 'Select GitLab projects to sync from the Repos view first.' },
    )
  }
  if (tab === 'board') {
    const found = jiraProjects.filter(({ key, name }) => matches(key, name))
    return listed(
      found.map(({ id, key, name }) => ({ id, label: `${key} — ${name}` })),
      jiraProjects.length
        ? noMatching('projects')
        : { title: 'No Jira projects', hint: 'Connect Jira and sync a project to attach it here.' },
    )
  }
  // The filter runs over all tickets before the cut: of 35 matches the first 20 are shown, in the
  // order of `tickets`.
  const found = query ? tickets.filter(ticket => ticketMatchesQuery(ticket, query)) : tickets
  return listed(
    found.slice(0, MOST_TICKETS).map(({ id, key, title }) => ({ id, label: `${key}: ${title}` })),
    noMatching('tickets'),
  )
}
