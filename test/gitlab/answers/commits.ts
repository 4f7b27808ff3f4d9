/*
 * Answers questions about commits by running git in the project's repository and turning its
 * output into GitLab's JSON. Every route starts with needRepository, which checks the caller's
 * rights and hands back two ways to run git. The list and the single commit share one log format,
 * which commitReply takes apart again, while the diff route cuts a patch into files for fileReply.
 * Names that come from the caller are checked with isCommit before git gets them as revisions.
 */
import { mayReadCode, needProject, repositoryFolder } from '../findProject'
import { askedPage, listPage, pageHeaders } from '../listPage'
import { forbidden, notFound, refuse } from '../refusals'
import { runGit } from '../runGit'
import type { Call, Routes } from '../site'
import type { GitLabProject } from '../siteData'

const FIELDS = ['%H', '%P', '%an', '%ae', '%aI', '%cn', '%ce', '%cI', '%B']
/**
 * A record starts with the byte 1e, and 1f stands after each of the nine fields. The last 1f
 * matters: the line counts that git prints after the message land in a tenth field of their own.
 * Fields can't be split at line breaks, since a message has those itself.
 */
const FORMAT = `%x1e${FIELDS.join('%x1f')}%x1f`

/** In characters: a file's diff that has more of them is left out. */
const LARGEST_PATCH = 200 * 1024

/**
 * Resolves to the output of one git command, as bytes unless stated otherwise.
 */
type ReadGit<Output = Buffer> = (...args: string[]) => Promise<Output>

/**
 * Both functions run git in this project's folder. read keeps the bytes, which file contents need;
 * git decodes them to text.
 */
interface Repository {
  project: GitLabProject
  read: ReadGit
  git: ReadGit<string>
}

/**
 * The order of the checks decides what a caller learns: someone without the right to read code
 * gets a 403, even if there is no repository. Switching core.quotePath off makes git print names
 * like "größe.txt" as they are, not with escaped bytes.
 */
export function needRepository(call: Call): Repository {
  const project = needProject(call)
  if (!mayReadCode(call.caller, project)) throw forbidden('this caller may not read the code')
  if (project.lacksRepository) throw notFound('Repository')
  const folder = repositoryFolder(call.site, project)
  const read: ReadGit = (...args) => runGit(['-C', folder, '-c', 'core.quotePath=false', ...args])
  return { project, read, git: async (...args) => (await read(...args)).toString() }
}

/** Times carry the offset that the committer's clock had, and milliseconds that are always zero. */
const writeTime = (time: string) => time.replace(/Z$/, '+00:00').replace(/(?=[+-]\d\d:\d\d$)/, '.000')

/** The message's first line. From 100 characters on it is cut after 80, at the end of a word. */
function titleOf(message: string): string {
  // Takes 78 characters and drops the last word of them, whole or not, with the space before it.
  // If the last space follows 70 characters, the title has 70 and three dots. Without a space all
  // 78 stay.
  const title = message.trim().split('\n')[0]!
  return title.length < 100 ? title : `${title.slice(0, 78).replace(/\s+\S*$/, '')}...`
}

/**
 * Takes one record without its leading 1e. The order of the names below has to match FIELDS, with
 * the counts as the tenth.
 */
function commitReply({ site }: Call, { path }: GitLabProject, record: string, withStats: boolean) {
  const fields = record.split('\x1f')
  const [
    sha = '',
    parents = '',
    authorName,
    authorEmail,
    authored = '',
    committerName,
    committerEmail,
    committed = '',
    message = '',
    counts = '',
  ] = fields
  // Each line holds added lines, deleted lines and the path, parted by tabs. A binary file has
  // dashes for numbers, so it doesn't match and adds nothing. Lines of "3 1" and "2 0" give 5
  // additions, 1 deletion and a total of 6.
  const lines = [...counts.matchAll(/^(\d+)\t(\d+)\t/gm)]
  const sum = (column: number) => lines.reduce((total, line) => total + Number(line[column]), 0)
  return {
    id: sha,
    short_id: sha.slice(0, 8),
    created_at: writeTime(committed),
    parent_ids: parents.split(' ').filter(Boolean),
    title: titleOf(message),
    message,
    author_name: authorName,
    author_email: authorEmail,
    authored_date: writeTime(authored),
    committer_name: committerName,
    committer_email: committerEmail,
    committed_date: writeTime(committed),
    trailers: {},
    web_url: `${site.url}/${path}/-/commit/${sha}`,
    ...(withStats ? { stats: { additions: sum(1), deletions: sum(2), total: sum(1) + sum(2) } } : {}),
  }
}

export const commitRoutes: Routes = {
  'GET /api/v4/projects/{project}/repository/commits': async call => {
    const { query } = call
    const { project, git } = needRepository(call)
    const { page, perPage, skip } = askedPage(call)
    const all = query.get('all') === 'true'
    const ref = query.get('ref_name') || project.defaultBranch
    // Asks for refs of every kind, not just branches, so a single tag is enough to go on.
    const refs = (await git('for-each-ref', '--format=%(refname:short)')).trim()
    // A repository to which nothing was pushed has an empty list, whichever branch is asked for.
    if (!refs) return { headers: pageHeaders(page, perPage, false), body: [] }
    // Without this check git log would fail on an unknown name, or take one with a leading dash
    // for an option. With all=true the name isn't used, so it isn't checked.
    if (!all && !(await isCommit(git, ref))) throw notFound('Commit', `there is no "${ref}"`)
    const withStats = query.get('with_stats') === 'true'
    // Asks for one commit more than the page holds, to learn whether another page follows: with 20
    // a page, 21 records mean yes, and the last is dropped below. Merges are compared with their
    // first parent, as git log would otherwise count no lines for them. The path stands after
    // "--", where git can't take it for a revision.
    const log = await git(
      'log',
      all ? '--all' : ref,
      `--skip=${skip}`,
      `--max-count=${perPage + 1}`,
      `--format=${FORMAT}`,
      ...(withStats ? ['--numstat', '--diff-merges=first-parent'] : []),
      // Git goes by the time of the commit, since it doesn't know when that was pushed.
      ...['since', 'until'].flatMap(name => (query.get(name) ? [`--${name}=${query.get(name)}`] : [])),
      '--',
      ...(query.get('path') ? [query.get('path')!] : []),
    )
    // Nothing but an empty text stands before the first 1e, so the first part is dropped.
    const records = log.split('\x1e').slice(1)
    if (withStats)
      needCountable(
        project,
        records.slice(0, perPage).map(record => record.split('\x1f')[0]!),
      )
    return {
      headers: pageHeaders(page, perPage, records.length > perPage),
      body: records.slice(0, perPage).map(record => commitReply(call, project, record, withStats)),
    }
  },

  'GET /api/v4/projects/{project}/repository/commits/{sha}': async call => {
    const { project, git } = needRepository(call)
    const sha = await needCommit(call, git)
    // The commit may be given as a short hash or a branch; the reply takes the full hash from
    // git's output.
    const shown = await git(
      'show',
      '--numstat',
      '--diff-merges=first-parent',
      `--format=${FORMAT}`,
      sha,
      '--',
    )
    // Here the counts are given unless they are declined, while the list gives them only on
    // request.
    const withStats = call.query.get('stats') !== 'false'
    // Looks up the full hash that git printed, so a commit asked for by a short hash is found as
    // well.
    if (withStats) needCountable(project, [shown.slice(1).split('\x1f')[0]!])
    return { body: { ...commitReply(call, project, shown.slice(1), withStats), project_id: project.id } }
  },

  'GET /api/v4/projects/{project}/repository/commits/{sha}/diff': async call => {
    const { git } = needRepository(call)
    const sha = await needCommit(call, git)
    // The empty format leaves the patch alone, without the commit's message, and -M makes git
    // report a moved file as a rename.
    const patch = await git('show', '--format=', '-M', '--no-color', '--diff-merges=first-parent', sha, '--')
    // Splitting ahead of each header keeps it with its file. Lines of content can't be mistaken
    // for one, since a patch puts a space, plus or minus before them.
    return listPage(call, patch.split(/^(?=diff --git )/m).filter(Boolean), fileReply)
  },
}

/** One file's part of a patch. The text begins with the first hunk; a large one is left out. */
function fileReply(patch: string) {
  const [head = '', ...hunks] = patch.split(/^(?=@@ )/m)
  // A binary file has no hunks, so git's sentence that the two differ takes their place. A file
  // that was only renamed has neither and gets an empty text.
  const diff = hunks.join('') || (/^Binary files .+ differ\n/m.exec(head)?.[0] ?? '')
  const isTooLarge = diff.length > LARGEST_PATCH
  const name = (pattern: RegExp) => pattern.exec(head)?.[1]
  const [, from = '', to = ''] = /^diff --git a\/(.+) b\/(.+)$/m.exec(head) ?? []
  const added = name(/^new file mode (\d+)$/m)
  const deleted = name(/^deleted file mode (\d+)$/m)
  // Git writes the mode on this line only if it is the same before and after; for added and
  // deleted files it stands on a line of its own.
  const mode = name(/^index .* (\d+)$/m) ?? '100644'
  // The side on which the file doesn't exist has mode "0": a new script has "0" before and
  // "100755" after. The paths come from the rename lines where there are any, else from the
  // header.
  return {
    diff: isTooLarge ? '' : diff,
    collapsed: false,
    too_large: isTooLarge,
    old_path: name(/^rename from (.+)$/m) ?? from,
    new_path: name(/^rename to (.+)$/m) ?? to,
    a_mode: added ? '0' : (deleted ?? mode),
    b_mode: deleted ? '0' : (added ?? mode),
    new_file: added !== undefined,
    renamed_file: /^rename from /m.test(head),
    deleted_file: deleted !== undefined,
    generated_file: null,
  }
}

/**
 * One listed commit is enough to fail the whole request. A project without such a list lets all
 * pass.
 */
function needCountable({ uncountable = [] }: GitLabProject, shas: readonly string[]): void {
  if (shas.some(sha => uncountable.includes(sha)))
    throw refuse(500, '500 Internal Server Error', 'the lines of a commit take too long to count')
}

async function isCommit(git: ReadGit<string>, name: string): Promise<boolean> {
  // Git would take such a name for an option.
  if (name.startsWith('-')) return false
  // The suffix follows a tag to its commit and makes git fail for a file or folder. That failure
  // arrives as a rejected promise and counts as no.
  return git('rev-parse', '--verify', '--quiet', `${name}^{commit}`).then(Boolean, () => false)
}

/**
 * Gives back the name as it was asked for, not the full hash.
 */
async function needCommit({ params }: Call, git: ReadGit<string>): Promise<string> {
  if (await isCommit(git, params.sha!)) return params.sha!
  throw notFound('Commit', `there is no "${params.sha}"`)
}
