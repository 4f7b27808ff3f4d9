import { DAY_MS } from '../../shared/dayMs'
import { accountTime } from '../atlassian/accountTime'
import type { Dice } from '../atlassian/dice'
import type { SiteIssue } from '../atlassian/siteData'
import type { GitLabMergeRequest } from '../gitlab/siteData'
import type { NewCommit } from '../gitlab/writeCommits'
import { applyChanges, type Work } from './code/readWork'
import { updateOne } from './code/updates'
import { people } from './people'
import { statuses } from './projects'
import { atWork, ZONE } from './schedule'

const MINUTE = 60_000
/** How old the repositories are. */
const AGE = 110 * DAY_MS

interface Planned {
  at: number
  author: string
  /** The branch of a ticket that isn't finished. Without one, the commit lies on the main branch. */
  branch?: string
  /** Changes the files, and answers the commit's message with the files that it touched. */
  write(files: Map<string, string>): { message: string; files: Record<string, string> }
}

interface Setting {
  work: Work[]
  /** Who looks after the dependencies. */
  keeper: string
  issues: SiteIssue[]
  now: number
  dice: Dice
}

interface History {
  /** All commits, in the order of their times. */
  commits: NewCommit[]
  mergeRequests: GitLabMergeRequest[]
}

/** What happened in a repository, at the times at which its tickets were worked on. */
export function planCommits({ work, keeper, issues, now, dice }: Setting): History {
  const planned: Planned[] = []
  const requests: GitLabMergeRequest[] = []
  for (const { ticket, isOpen, commits } of work) {
    const issue = issues.find(({ key }) => key === ticket)
    const { begin, end, isFinished } = issue
      ? timesOf(issue, now)
      : { begin: now - AGE, end: now - AGE, isFinished: true }
    const isMerged = isFinished && !isOpen
    const author = people.find(({ accountId }) => accountId === issue?.assigneeId)?.id ?? keeper
    const times: number[] = []
    for (const index of commits.keys()) {
      const at = atWork(begin + ((end - begin) * (index + 0.7)) / commits.length, now)
      // Work that would fall on a weekend was done on Friday, where the commits still follow one another.
      times.push(Math.max(at, (times.at(-1) ?? 0) + 25 * MINUTE))
    }
    for (const [index, { title, text, changes }] of commits.entries()) {
      // The first commit has the ticket's key in its title, the others below their texts.
      const said = [
        index || !issue ? title : `${ticket} ${title}`,
        text,
        index && issue ? `For ${ticket}` : '',
      ]
      planned.push({
        at: times[index]!,
        author,
        branch: isMerged ? undefined : branchOf(issue!),
        write: files => ({ message: said.filter(Boolean).join('\n\n'), files: applyChanges(files, changes) }),
      })
    }
    if (issue)
      requests.push(
        requestFor(issue, {
          author,
          description: commits[0]!.text || commits[0]!.title,
          times,
          mergedAt: isMerged ? end : undefined,
        }),
      )
  }
  for (let at = now - AGE + 2 * DAY_MS; at < now - DAY_MS; at += (4 + dice.below(7)) * DAY_MS)
    planned.push({
      at: atWork(at + dice.below(9 * 60) * MINUTE, now),
      author: keeper,
      write: files => updateOne(files, dice),
    })

  return {
    commits: writeInTurn(planned),
    mergeRequests: requests
      .toSorted((a, b) => a.createdAt.localeCompare(b.createdAt))
      .map((request, index) => ({ ...request, iid: index + 1 })),
  }
}

function writeInTurn(planned: Planned[]): NewCommit[] {
  const main = new Map<string, string>()
  const branches = new Map<string, Map<string, string>>()
  return planned
    .toSorted((a, b) => a.at - b.at)
    .map(({ at, author, branch, write }) => {
      if (branch && !branches.has(branch)) branches.set(branch, new Map(main))
      const { name, email } = people.find(({ id }) => id === author)!
      const committedAt = accountTime(iso(at), ZONE, ':')
      return { ...write(branch ? branches.get(branch)! : main), author: { name, email }, committedAt, branch }
    })
}

/** When somebody worked on a ticket: from its start until it left their hands, or until now. */
function timesOf({ histories, statusId, created }: SiteIssue, now: number) {
  const nameOf = (id: string | null) => statuses.find(status => status.id === id)?.name
  const moves = histories.flatMap(({ created: at, items }) =>
    items.filter(({ field }) => field === 'status').map(({ to }) => ({ at: Date.parse(at), to: nameOf(to) })),
  )
  const isFinished = ['Done', 'Testing'].includes(nameOf(statusId)!)
  const begin = moves.find(({ to }) => to === 'In Progress')?.at ?? Date.parse(created)
  return { begin, end: isFinished ? moves.at(-1)!.at : now - 30 * MINUTE, isFinished }
}

interface Branch {
  author: string
  description: string
  /** The times of its commits, in order. */
  times: number[]
  mergedAt?: number
}

function requestFor(
  { key, summary, statusId }: SiteIssue,
  { author, description, times, mergedAt }: Branch,
): GitLabMergeRequest {
  const isDraft = mergedAt === undefined && statuses.find(({ id }) => id === statusId)?.name === 'In Progress'
  const last = Math.max(mergedAt ?? 0, times.at(-1)!)
  return {
    iid: 0,
    title: `${isDraft ? 'Draft: ' : ''}${key} ${summary}`,
    description,
    state: mergedAt === undefined ? 'opened' : 'merged',
    sourceBranch: branchOf({ key, summary }),
    targetBranch: 'main',
    authorId: gitlabIdOf(author),
    createdAt: iso(times[0]! + 4 * MINUTE),
    updatedAt: iso(last + 5 * MINUTE),
    ...(mergedAt !== undefined && { mergedAt: iso(last + 5 * MINUTE) }),
  }
}

function branchOf({ key, summary }: Pick<SiteIssue, 'key' | 'summary'>): string {
  return `${key} ${summary}`
    .toLowerCase()
    .replaceAll(/[^a-z0-9]+/g, '-')
    .slice(0, 48)
    .replace(/-$/, '')
}

export const gitlabIdOf = (person: string) => 101 + people.findIndex(({ id }) => id === person)

const iso = (time: number) => new Date(time).toISOString()
