import { updateGitLabProjectMirror } from '../../store/gitlab/gitlabProjects'
import { isAboutRef } from './isAboutRef'
import { GitError, runGit } from './runGit'

/** How git says that the server refused it, or couldn't be reached. */
const ABOUT_SERVER = /unable to access|Authentication failed/
const DAMAGED = 'The local copy is damaged. Clone it again.'

/**
 * What git last said of a branch or tag in each mirror that turned out to be whole. Every sync is told the same for as
 * long as that branch is there, and the mirror needn't be looked through each time.
 */
const harmless = new Map<string, string>()

/**
 * Returns the error to throw for a failure in a project's mirror. A damaged mirror is noted as such, so that it can be
 * cloned again. Whether it is damaged is looked into only when the server isn't to blame: reading a large repository
 * takes a while.
 */
export async function explainDamage(
  projectId: string,
  repository: string,
  failure: unknown,
  signal?: AbortSignal,
): Promise<unknown> {
  if (!(failure instanceof GitError) || ABOUT_SERVER.test(failure.message)) return failure
  const words = isAboutRef(failure) ? String(failure.message.match(/^(error|fatal): .*/gm)) : undefined
  if (words && harmless.get(repository) === words) return failure
  try {
    await runGit(['config', 'remote.origin.url'], { repository, signal })
    await runGit(['fsck', '--connectivity-only'], { repository, signal })
    if (words) harmless.set(repository, words)
    return failure
  } catch (error) {
    // A git that was ended from outside found out nothing about the mirror.
    if (!(error instanceof GitError && typeof error.code === 'number')) return failure
  }
  updateGitLabProjectMirror(projectId, { mirrorStatus: 'error', mirrorError: DAMAGED })
  return new Error(DAMAGED, { cause: failure })
}
