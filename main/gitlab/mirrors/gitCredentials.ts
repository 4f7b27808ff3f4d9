import { randomUUID } from 'node:crypto'
import { rmSync } from 'node:fs'
import { access as checkAccess, constants, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { dataFolder } from '../../../platform'
import type { ProviderReadAccess } from '../../http/providerAccess'
import { GitError, type GitRun, runGit } from './runGit'

/**
 * Git runs this script whenever it needs a password, and says for whom: a proxy may want one, too, and must not get
 * GitLab's. The password itself stands in no file.
 */
const GIT_ASKPASS_SCRIPT = `#!/bin/sh
case "$1" in *//oauth2@*) printf '%s' "$QUARTZMILL_GIT_PASSWORD" ;; esac
`

/**
 * How long no byte may come before git takes the connection for lost, unless the user's environment says otherwise. A
 * server may need several minutes to pack a large repository.
 */
const PATIENCE_SECONDS = '600'

/** Runs a git command that talks to GitLab, with the connection's token as the password. */
export async function runGitWithAccess(
  access: ProviderReadAccess,
  args: string[],
  run: GitRun,
): Promise<void> {
  const secret = readSecretOf(access)
  const name = `quartzmill-askpass-${randomUUID()}`
  let script = join(tmpdir(), name)
  const removeScript = () => rmSync(script, { force: true })
  process.once('exit', removeScript)
  try {
    if (!(await writeProgram(script))) {
      removeScript()
      script = join(dataFolder(), name)
      await writeProgram(script)
    }
    const env = {
      GIT_HTTP_LOW_SPEED_LIMIT: '1',
      GIT_HTTP_LOW_SPEED_TIME: process.env.GIT_HTTP_LOW_SPEED_TIME ?? PATIENCE_SECONDS,
      GIT_TERMINAL_PROMPT: '0',
      GIT_ASKPASS: script,
      QUARTZMILL_GIT_PASSWORD: secret,
    }
    // A redirect would carry the token elsewhere.
    await runGit(['-c', 'http.followRedirects=false', ...args], { ...run, env })
  } catch (error) {
    if (!(error instanceof GitError)) throw error
    throw new GitError(redactGitProviderOutput(error.message, secret), error.code)
  } finally {
    process.off('exit', removeScript)
    removeScript()
  }
}

/**
 * Writes the script that answers git, and says whether it may run where it is: some machines let no program start from
 * the folder for temporary files.
 */
async function writeProgram(file: string): Promise<boolean> {
  await writeFile(file, GIT_ASKPASS_SCRIPT, { mode: 0o700, flag: 'wx' })
  return checkAccess(file, constants.X_OK).then(
    () => true,
    () => false,
  )
}

function readSecretOf(access: ProviderReadAccess): string {
  if (typeof access === 'string') return access
  if (access.capability !== 'gitlab-read')
    throw new Error('The QuartzMill Cloud lease does not allow GitLab repository reads.')
  return access.accessToken
}

function redactGitProviderOutput(output: string, secret: string): string {
  return output.replaceAll(secret, '[REDACTED]').replaceAll(encodeURIComponent(secret), '[REDACTED]')
}
