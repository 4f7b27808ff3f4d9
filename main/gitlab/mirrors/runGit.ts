import { type ChildProcess, spawn } from 'node:child_process'
import { buffer, text } from 'node:stream/consumers'

export interface GitRun {
  /** The repository. Given by name, so that git never takes one that lies around a damaged mirror. */
  repository?: string
  env?: Record<string, string>
  /** Ends git, and all that it has started. */
  signal?: AbortSignal
  /** For output that may be endless, of which the beginning is enough: git ends once it has written more. */
  mostBytes?: number
}

export const GIT_CANCELLED = 'Git operation cancelled.'

/**
 * In place of the user's own, which change what git says and how it names things: a signed commit, say, comes with the
 * words of the program that checked it. No password is kept, and what cleans up ends with git.
 */
const SETTINGS = [
  'clone.defaultRemoteName=origin',
  'color.grep=false',
  'core.quotePath=false',
  'credential.helper=',
  'diff.renames=true',
  'gc.autoDetach=false',
  'grep.column=false',
  'grep.patternType=basic',
  'i18n.logOutputEncoding=UTF-8',
  'log.diffMerges=separate',
  'log.showSignature=false',
  'maintenance.autoDetach=false',
].flatMap(setting => ['-c', setting])

/** Some would lead git to another repository, others would write down what it sends. */
const NOT_INHERITED =
  /^GIT_(DIR|WORK_TREE|COMMON_DIR|INDEX_FILE|NAMESPACE|(ALTERNATE_)?OBJECT_DIRECTOR(Y|IES)|CURL_VERBOSE|TRACE.*)$/

/** The output of a git command. Fails with what git says of its trouble. */
export async function runGit(
  args: string[],
  { repository, env = {}, signal, mostBytes = Number.POSITIVE_INFINITY }: GitRun = {},
): Promise<Buffer> {
  if (signal?.aborted) throw new Error(GIT_CANCELLED)
  const inherited = Object.entries(process.env).filter(([name]) => !NOT_INHERITED.test(name))
  const place = repository === undefined ? {} : { GIT_DIR: repository }
  const child = spawn('git', [...SETTINGS, ...args], {
    env: { ...Object.fromEntries(inherited), LC_ALL: 'C', GIT_LITERAL_PATHSPECS: '1', ...place, ...env },
    // A process group of its own. What git starts to talk to a server would outlive it otherwise.
    detached: process.platform !== 'win32',
    windowsHide: true,
    stdio: ['ignore', 'pipe', 'pipe'],
  })
  const stop = () => endGroup(child)
  signal?.addEventListener('abort', stop)
  endWithApplication(child)
  try {
    const ended = new Promise<number | string | null>((resolve, reject) => {
      child.once('error', reject)
      child.once('close', (code, endedBy) => resolve(code ?? endedBy))
    })
    let written = 0
    child.stdout.on('data', (piece: Buffer) => {
      written += piece.length
      if (written > mostBytes) stop()
    })
    const [output, trouble, code] = await Promise.all([buffer(child.stdout), text(child.stderr), ended])
    if (signal?.aborted) throw new Error(GIT_CANCELLED)
    if (written > mostBytes) return output
    if (code !== 0) throw new GitError(trouble.trim() || `git exited with code ${code}`, code)
    return output
  } finally {
    signal?.removeEventListener('abort', stop)
    running.delete(child)
  }
}

export class GitError extends Error {
  override name = 'GitError'

  constructor(
    message: string,
    readonly code: number | string | null,
  ) {
    super(message)
  }
}

const running = new Set<ChildProcess>()

function endWithApplication(child: ChildProcess): void {
  if (!running.size) process.off('exit', endAll).once('exit', endAll)
  running.add(child)
}

function endAll(): void {
  for (const child of running) endGroup(child)
}

function endGroup(child: ChildProcess): void {
  if (child.pid === undefined) return
  if (process.platform === 'win32') {
    spawn('taskkill', ['/pid', String(child.pid), '/t', '/f'], { windowsHide: true }).on('error', () => {})
    return
  }
  try {
    process.kill(-child.pid)
  } catch {
    // It has just ended by itself.
  }
}
