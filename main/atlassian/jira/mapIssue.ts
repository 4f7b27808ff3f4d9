import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { Status, Ticket } from '../../../shared/jira/jiraTickets'
import { utcTime } from '../../http/utcTime'
import { adfToMarkdown } from '../richText/adfToMarkdown'
import { mapOptionalUser } from './mapUser'
import { normalizePriority } from './priorities'
import { projectId, sprintId, statusId, ticketId } from './recordIds'
import type { JiraIssue, JiraStatus } from './replies'
import { normalizeStatusCategory } from './vocabularies'

/** What can't be read from an issue alone, since it depends on the site and the account. */
interface SiteValues {
  /** The value of the site's field for sprints, as `ensureJiraIssueFields` finds it. */
  sprints?: unknown
  storyPoints?: number
  /** Whether priorities have names in another language than English: see `arePrioritiesTranslated`. */
  isTranslated?: boolean
}

export function mapIssue(
  connection: ConnectionSummary,
  issue: JiraIssue,
  { sprints, storyPoints, isTranslated }: SiteValues = {},
): Ticket {
  const { id, key, fields = {} } = issue
  const project = projectId(connection.id, fields.project?.id ?? 'unknown')
  const status = mapIssueStatus(connection.id, project, fields.status)
  // Some teams resolve their issues only when they release them.
  const doneTimes = [fields.resolutiondate, fields.statuscategorychangedate].flatMap(
    time => utcTime(time) ?? [],
  )
  const doneSince = status.category === 'done' ? (doneTimes.sort()[0] ?? '') : undefined
  const now = new Date().toISOString()
  return {
    id: ticketId(connection.id, id),
    projectId: project,
    source: { providerId: 'jira', externalId: id, url: `${connection.baseUrl ?? ''}/browse/${key}` },
    key,
    title: fields.summary ?? key,
    description: { format: 'markdown', body: adfToMarkdown(fields.description) },
    status,
    assignee: mapOptionalUser(connection.id, fields.assignee),
    reporter: mapOptionalUser(connection.id, fields.reporter),
    priority: normalizePriority(fields.priority, isTranslated),
    labels: fields.labels ?? [],
    ...mapIssueSprints(connection.id, sprints, doneSince),
    children: [],
    customFields: { jiraProjectKey: fields.project?.key, storyPoints },
    createdAt: utcTime(fields.created) ?? now,
    updatedAt: utcTime(fields.updated) ?? now,
  }
}

export function mapIssueStatus(
  connectionId: string,
  projectInternalId: string,
  status: JiraStatus | null | undefined,
): Status {
  return {
    id: statusId(connectionId, projectInternalId, status?.id ?? 'unknown'),
    name: status?.name ?? 'Unknown',
    category: normalizeStatusCategory(status?.statusCategory?.key),
  }
}

/** The number in the first of these fields that holds one. */
export function mapStoryPoints(issue: JiraIssue, fields: readonly string[]): number | undefined {
  return fields.map(field => issue.fields?.[field]).find(value => typeof value === 'number')
}

interface SprintEntry {
  id: number | string
  name?: string
  state?: string
  completeDate?: string
}

/**
 * Reads an issue's present and former sprints from the site's field for them. It keeps every sprint that the issue was
 * ever in, and not always in the order in which they ended. `doneSince` is absent for an open issue, and empty where
 * Jira doesn't tell.
 */
export function mapIssueSprints(
  connectionId: string,
  value: unknown,
  doneSince?: string,
): Pick<Ticket, 'sprint' | 'formerSprintIds'> {
  const entries: unknown[] = Array.isArray(value) ? value : [value]
  const sprints = entries.filter(isSprintEntry)
  const current = currentSprint(sprints, doneSince)
  const former = sprints.filter(sprint => sprint !== current && sprint.state === 'closed')
  const idOf = ({ id }: SprintEntry) => sprintId(connectionId, id)
  return {
    sprint: current && { id: idOf(current), name: current.name ?? `Sprint ${current.id}` },
    formerSprintIds: former.length ? former.map(idOf) : undefined,
  }
}

function isSprintEntry(entry: unknown): entry is SprintEntry {
  return typeof entry === 'object' && entry !== null && 'id' in entry && entry.id !== undefined
}

/**
 * The sprint that an issue is in now. An issue stays in a closed sprint only if it was finished there: all others went
 * on, if only to the backlog.
 */
function currentSprint(sprints: readonly SprintEntry[], doneSince?: string): SprintEntry | undefined {
  const inState = (state: string) => sprints.find(sprint => sprint.state === state)
  const endOf = ({ completeDate }: SprintEntry) => utcTime(completeDate) ?? ''
  const last = sprints.toSorted((one, other) => endOf(one).localeCompare(endOf(other))).at(-1)
  const hasLeft = last?.state === 'closed' && !wasFinishedIn(last, doneSince)
  return inState('active') ?? inState('future') ?? (hasLeft ? undefined : last)
}

function wasFinishedIn({ completeDate }: SprintEntry, doneSince?: string): boolean {
  return doneSince !== undefined && doneSince <= (utcTime(completeDate) ?? doneSince)
}
