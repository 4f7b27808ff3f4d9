import { utcTime } from '../../http/utcTime'
import { GitError, runGit } from './runGit'

/** The functions of this file look into a mirror without the network. `ref` is a branch, a tag or a commit. */

export interface CodeMatch {
  path: string
  line: number
  snippet: string
}

export interface MirrorTreeEntry {
  name: string
  path: string
  type: 'tree' | 'blob'
}

export interface PathLogEntry {
  sha: string
  title: string
  authorName: string
  committedAt: string
}

const LONGEST_SNIPPET = 400
/**
 * How much of git's answer is read. The first matches take far less, even in files without line breaks, and nobody
 * reads that much of a file.
 */
const MOST_BYTES = 4_000_000
/** The exit code by which git says that nothing matched. */
const NO_MATCH = 1

/**
 * Finds lines that match `query`, a basic regular expression. Upper and lower case count, unless nothing matches that
 * way.
 */
export async function searchMirrorCode(
  mirrorPath: string,
  ref: string,
  query: string,
  limit = 15,
): Promise<CodeMatch[]> {
  const exact = await grepMirror(mirrorPath, ref, ['-e', query])
  const found = exact.length ? exact : await grepMirror(mirrorPath, ref, ['-i', '-e', query])
  return found.slice(0, limit).map(line => {
    const [path = '', number, text = ''] = line.split('\0')
    return {
      path: path.slice(ref.length + 1),
      line: Number(number),
      snippet: text.slice(0, LONGEST_SNIPPET),
    }
  })
}

async function grepMirror(mirrorPath: string, ref: string, pattern: string[]): Promise<string[]> {
  const args = ['grep', '-n', '-I', '-z', ...pattern, checkRef(ref), '--']
  const found = await runGit(args, { repository: mirrorPath, mostBytes: MOST_BYTES }).catch(error => {
    if (error instanceof GitError && error.code === NO_MATCH) return ''
    throw error
  })
  return linesOf(found)
}

/** Lists what lies directly in a folder. A submodule counts as a file. */
export async function listMirrorTree(mirrorPath: string, ref: string, path = ''): Promise<MirrorTreeEntry[]> {
  const folder = path.replace(/\/+$/, '')
  const args = ['ls-tree', '-z', checkRef(ref), '--', ...(folder ? [`${folder}/`] : [])]
  const listed = await runGit(args, { repository: mirrorPath })
  return listed
    .toString()
    .split('\0')
    .filter(Boolean)
    .map(entry => {
      const [facts = '', ...names] = entry.split('\t')
      const full = names.join('\t')
      const type = facts.split(' ')[1] === 'tree' ? 'tree' : 'blob'
      return { name: full.split('/').at(-1)!, path: full, type }
    })
}

export async function readMirrorFile(mirrorPath: string, ref: string, filePath: string): Promise<string> {
  const content = await runGit(['cat-file', 'blob', `${checkRef(ref)}:${filePath}`], {
    repository: mirrorPath,
    mostBytes: MOST_BYTES,
  })
  return content.toString()
}

/** The commits that changed a file or folder, the newest first. */
export async function logMirrorPath(
  mirrorPath: string,
  ref: string,
  filePath: string,
  limit = 15,
): Promise<PathLogEntry[]> {
  const format = '--format=%H%x1f%cI%x1f%an%x1f%s'
  const args = ['log', checkRef(ref), format, '-n', String(limit), '--', filePath]
  const log = await runGit(args, { repository: mirrorPath })
  return linesOf(log).map(line => {
    const [sha = '', committed, authorName, ...title] = line.split('\x1f')
    return {
      sha,
      title: title.join(' '),
      authorName: authorName || 'Unknown',
      committedAt: utcTime(committed) ?? '',
    }
  })
}

/** Refuses what git would take for an option. */
function checkRef(ref: string): string {
  if (!ref || ref.startsWith('-')) throw new Error(`"${ref}" is no branch, tag or commit.`)
  return ref
}

function linesOf(output: Buffer | string): string[] {
  return output.toString().split('\n').filter(Boolean)
}
