import { spawn } from 'node:child_process'
import { buffer, text } from 'node:stream/consumers'

interface GitInput {
  input?: string | Buffer
  env?: Record<string, string>
}

/** The output of a git command. The settings of whoever runs the tests have no say in it. */
export async function runGit(args: string[], { input = '', env = {} }: GitInput = {}): Promise<Buffer> {
  const child = spawn('git', args, {
    env: {
      PATH: process.env.PATH,
      LC_ALL: 'C',
      GIT_CONFIG_NOSYSTEM: '1',
      GIT_CONFIG_GLOBAL: '/dev/null',
      ...env,
    },
  })
  // A command that fails early doesn't read to the end.
  child.stdin.on('error', () => {})
  child.stdin.end(input)
  const ended = new Promise<number | null>((resolve, reject) => {
    child.once('error', reject)
    child.once('close', resolve)
  })
  const [output, trouble, status] = await Promise.all([buffer(child.stdout), text(child.stderr), ended])
  if (status !== 0) throw new Error(trouble.trim() || `git ended with ${status}`)
  return output
}
