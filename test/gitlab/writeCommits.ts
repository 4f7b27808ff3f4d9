import { runGit } from './runGit'

interface Person {
  name: string
  email: string
}

export interface NewCommit {
  message: string
  /** New contents by path; null deletes the file. */
  files?: Record<string, string | Buffer | null>
  /** New paths by old ones, before `files` are written. */
  moved?: Record<string, string>
  author?: Person
  /** A time with the committer's offset, such as "2026-03-01T09:00:00+02:00". Now, in UTC, when absent. */
  committedAt?: string
  /** Stays as it was when a commit is rebased. The same as `committedAt` when absent. */
  authoredAt?: string
  /** The default branch when absent. One that isn't there yet begins at `from`; so does any other ref, "refs/…". */
  branch?: string
  /** The branch begins anew at `from`, as after a rebase. GitLab keeps what it held before under a ref of its own. */
  afresh?: boolean
  /** A branch or commit; the default branch when absent. */
  from?: string
  /** A branch that this commit merges. */
  merges?: string
}

interface Writing {
  folder: string
  defaultBranch: string
  author: Person
  now: number
}

/** Adds commits to a bare repository in one go, and answers their names in the same order. */
export async function writeCommits(
  commits: readonly NewCommit[],
  { folder, defaultBranch, author: usualAuthor, now }: Writing,
): Promise<string[]> {
  const listed = await runGit(['-C', folder, 'for-each-ref', '--format=%(refname) %(objectname)'])
  const stored = new Map(
    listed
      .toString()
      .split('\n')
      .filter(Boolean)
      .map(line => line.split(' ') as [ref: string, tip: string]),
  )
  const written = new Set<string>()
  const pieces: (string | Buffer)[] = []
  const say = (line: string) => pieces.push(`${line}\n`)
  const give = (content: string | Buffer) => {
    const bytes = Buffer.from(content)
    pieces.push(`data ${bytes.length}\n`, bytes, '\n')
  }
  /** A branch written here is known by its name, one from before by its last commit. */
  const tipOf = (name: string) => {
    const ref = refOf(name)
    return written.has(ref) ? ref : stored.has(ref) ? `${ref}^0` : name
  }

  for (const [index, commit] of commits.entries()) {
    const { author = usualAuthor, merges, afresh } = commit
    const branch = refOf(commit.branch ?? defaultBranch)
    const committedAt = commit.committedAt ?? new Date(now).toISOString()
    const earlier = afresh && stored.get(branch)
    if (earlier) await runGit(['-C', folder, 'update-ref', `refs/keep-around/${earlier}`, earlier])
    say(`commit ${branch}`)
    say(`mark :${index + 1}`)
    say(`author ${author.name} <${author.email}> ${gitTime(commit.authoredAt ?? committedAt)}`)
    say(`committer ${author.name} <${author.email}> ${gitTime(committedAt)}`)
    give(commit.message)
    if (!written.has(branch)) {
      const start = stored.has(branch) && !afresh ? branch : (commit.from ?? defaultBranch)
      if (commit.from || stored.has(refOf(start)) || written.has(refOf(start))) say(`from ${tipOf(start)}`)
    }
    if (merges) say(`merge ${tipOf(merges)}`)
    for (const [from, to] of Object.entries(commit.moved ?? {})) say(`R ${quote(from)} ${quote(to)}`)
    for (const [path, content] of Object.entries(commit.files ?? {})) {
      if (content === null) say(`D ${quote(path)}`)
      else {
        say(`M 100644 inline ${quote(path)}`)
        give(content)
      }
    }
    written.add(branch)
  }
  for (const index of commits.keys()) say(`get-mark :${index + 1}`)
  const input = Buffer.concat(pieces.map(piece => Buffer.from(piece)))
  const names = await runGit(['-C', folder, 'fast-import', '--quiet', '--force', '--date-format=raw'], {
    input,
  })
  return names.toString().trim().split('\n')
}

const refOf = (branch: string) => (branch.startsWith('refs/') ? branch : `refs/heads/${branch}`)

function gitTime(time: string): string {
  const offset = /[+-]\d\d:?\d\d$/.exec(time)?.[0].replace(':', '') ?? '+0000'
  return `${Math.floor(Date.parse(time) / 1000)} ${offset}`
}

const quote = (path: string) => `"${path.replaceAll(/["\\]/g, '\\$&').replaceAll('\n', '\\n')}"`
