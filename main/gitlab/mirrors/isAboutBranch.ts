import { GitError } from './runGit'

/** Whether a fetch failed because git could not store some branch. By then it has brought all others. */
export function isAboutBranch(error: unknown): boolean {
  return error instanceof GitError && error.message.includes('refs/heads/')
}
