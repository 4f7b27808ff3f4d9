import { randomUUID } from 'node:crypto'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { utcTime } from '../../http/utcTime'
import type { ChangedPath } from '../../store/gitlab/commitChangedPaths'
import { firstLine, type GitCommitRecord, normalizeGitCommit } from '../../store/gitlab/commitRecords'
import { gitCommitId } from '../../store/gitlab/recordIds'
import { runGit } from './runGit'

/** Stands before each commit in git's answer. Being random, it can't occur in a message or a name. */
const COMMIT = randomUUID()
/** Stands between the fields of a commit. */
const FIELD = randomUUID()
/** The fields of a commit. The empty one at the end makes git write the changed paths as a field of their own. */
const GIT_LOG_FORMAT = COMMIT + ['%H', '%B', '%an', '%ae', '%cI', '%aI', '%P', ''].join(FIELD)

interface MirroredCommits {
  /** The commits of all branches and tags, the newest first, without line counts. */
  commits: GitCommitRecord[]
  changedPathsByCommitId: Map<string, ChangedPath[]>
}

export interface MirrorQuery {
  since?: string
  /** How many of the newest commits are left out. */
  skip?: number
  limit?: number
}

type Owner = Pick<GitLabProject, 'id' | 'source' | 'webUrl'>

export async function ingestCommitsFromMirror(
  connection: Pick<ConnectionSummary, 'id'>,
  project: Owner,
  mirrorPath: string,
  { since, skip = 0, limit = 200 }: MirrorQuery = {},
): Promise<MirroredCommits> {
  // Only branches and tags are read: other refs hold earlier states of merge requests, and merges that GitLab only
  // tried.
  const args = ['log', '--branches', '--tags', '-z', `--format=${GIT_LOG_FORMAT}`, '--name-status']
  args.push(`--skip=${skip}`, `--max-count=${limit}`)
  if (since) args.push(`--since=${since}`)
  const log = await runGit(args, { repository: mirrorPath })
  return parseGitLog(connection.id, project, log.toString())
}

function parseGitLog(connectionId: string, project: Owner, log: string): MirroredCommits {
  const changedPathsByCommitId = new Map<string, ChangedPath[]>()
  const commits = log
    .split(COMMIT)
    .slice(1)
    .map(record => {
      const fields = record.split(FIELD)
      const [sha = '', message = '', authorName = '', authorEmail, committed, authored, parents = ''] = fields
      const id = gitCommitId(connectionId, project.source.externalId, sha)
      const paths = parseNameStatus(fields.at(-1)!)
      if (paths.length) changedPathsByCommitId.set(id, paths)
      return normalizeGitCommit({
        id,
        projectId: project.id,
        sha,
        shortSha: sha.slice(0, 8),
        title: firstLine(message.trim()),
        message: message.trim(),
        authorName,
        authorEmail: authorEmail || undefined,
        committedAt: utcTime(committed) ?? new Date().toISOString(),
        authoredAt: utcTime(authored),
        parentShas: parents.split(' ').filter(Boolean),
        webUrl: `${project.webUrl}/-/commit/${sha}`,
      })
    })
  return { commits, changedPathsByCommitId }
}

const CHANGE_TYPES: Record<string, ChangedPath['changeType']> = {
  A: 'added',
  D: 'deleted',
  R: 'renamed',
  C: 'copied',
  M: 'modified',
  T: 'modified',
}

/**
 * Reads git's list of changed files, in which a path follows each status. After a rename or a copy there are two paths,
 * the old and the new.
 */
function parseNameStatus(text: string): ChangedPath[] {
  const parts = text
    .split('\0')
    .map(part => part.replace(/^\n/, ''))
    .filter(Boolean)
  const paths: ChangedPath[] = []
  for (let at = 0; at + 1 < parts.length; at += 2) {
    const status = parts[at]![0]!
    if (status === 'R' || status === 'C') at += 1
    const changeType = CHANGE_TYPES[status]
    if (changeType) paths.push({ path: parts[at + 1]!, changeType })
  }
  return paths
}
