import { type AccessSource, currentAccess } from '../../http/accessSource'
import { type GitLabProjectRecord, updateGitLabProjectMirror } from '../../store/gitlab/gitlabProjects'
import { authenticatedCloneUrl } from './cloneAddress'
import { explainDamage } from './explainDamage'
import { runGitWithAccess } from './gitCredentials'
import { isAboutRef } from './isAboutRef'
import { removeLocks } from './removeLocks'
import { GIT_CANCELLED, runGit } from './runGit'

/** Only locks of this age are removed: a younger one may belong to a git that outlived a killed application. */
const LOCK_AGE_MS = 60_000

/** Brings a mirror up to date, from where its project is found now: its old path may lead to another project. */
export async function fetchMirror(
  mirrorPath: string,
  project: GitLabProjectRecord,
  access: AccessSource,
  signal: AbortSignal,
): Promise<void> {
  const address = authenticatedCloneUrl(project)
  const run = { repository: mirrorPath, signal }
  const fetch = async () => runGitWithAccess(await currentAccess(access), ['fetch', '--prune', 'origin'], run)
  try {
    await removeLocks(mirrorPath, LOCK_AGE_MS)
    const known = await runGit(['config', 'remote.origin.url'], run)
    if (known.toString().trim() !== address) await runGit(['remote', 'set-url', 'origin', address], run)
    await fetch().catch(async error => {
      if (!isAboutRef(error) || !(await keepBranchesInTable(mirrorPath, signal))) throw error
      await fetch()
    })
  } catch (error) {
    const failure = signal.aborted ? error : await explainDamage(project.id, mirrorPath, error, signal)
    // The fetch may also have been stopped while the damage was looked for.
    if (!signal.aborted) throw failure
    await removeLocks(mirrorPath)
    throw new Error(GIT_CANCELLED, { cause: error })
  }
  updateGitLabProjectMirror(project.id, { lastFetchedAt: new Date().toISOString() })
}

/**
 * Has git keep all branches in one table from now on, and says whether it could: git before 2.46 can't. At first each
 * branch is a file of its own, and where "Feature" and "feature" are the same file, only one of the two can be kept.
 */
function keepBranchesInTable(repository: string, signal: AbortSignal): Promise<boolean> {
  return runGit(['refs', 'migrate', '--ref-format=reftable'], { repository, signal }).then(
    () => true,
    () => false,
  )
}
