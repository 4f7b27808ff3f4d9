import { type ChildProcess, spawn } from 'node:child_process'
import { buffer, text } from 'node:stream/consumers'

export interface GitRun {
  /** Where the repository is. Git is told, so that it never takes another one that lies around a damaged mirror. */
  repository?: string
  env?: Record<string, string>
  /** Ends git, and all that it has started. */
  signal?: AbortSignal
  /**
   * Ends git once it has written more than this, for output that may be endless and of which the beginning is enough.
   */
  mostBytes?: number
}

export const GIT_CANCELLED = 'Git operation cancelled.'

/**
 * Settings that count in place of the user's own. Those would change what git says and how it names things: a signed
 * commit, say, would come with the words of the program that checked it. With these, git also keeps no password, and
 * its cleaning up ends before git does.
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

/**
 * Variables of the user's environment that git doesn't get. Some would lead it to another repository, others would
 * write down what it sends.
 */
const NOT_INHERITED =
  /^GIT_(DIR|WORK_TREE|COMMON_DIR|INDEX_FILE|NAMESPACE|(ALTERNATE_)?OBJECT_DIRECTOR(Y|IES)|CURL_VERBOSE|TRACE.*)$/

/** Runs a git command and returns its output. Fails with what git says of its trouble. */
export async function runGit(
  args: string[],
  { repository, env = {}, signal, mostBytes = Number.POSITIVE_INFINITY }: GitRun = {},
): Promise<Buffer> {
  if (signal?.aborted) throw new Error(GIT_CANCELLED)
  const inherited = Object.entries(process.env).filter(([name]) => !NOT_INHERITED.test(name))
  const place = repository === undefined ? {} : { GIT_DIR: repository }
  const child = spawn('git', [...SETTINGS, ...args], {
    env: { ...Object.fromEntries(inherited), LC_ALL: 'C', GIT_LITERAL_PATHSPECS: '1', ...place, ...env },
    // Git gets a process group of its own: the programs that it starts to talk to a server would outlive it otherwise.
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
    // The process has just ended by itself.
  }
}
