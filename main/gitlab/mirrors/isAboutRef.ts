import { GitError } from './runGit'

/** Whether a fetch failed because git could not store some branch or tag. By then it has brought all others. */
export function isAboutRef(error: unknown): boolean {
  return error instanceof GitError && /refs\/(heads|tags)\//.test(error.message)
}
