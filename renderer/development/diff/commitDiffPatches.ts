import type { CommitDiffFile } from '../../../shared/gitlab/gitlabCommits'

export interface CommitDiffPatch {
  key: string
  patch: string
  path: string
}

/**
 * One file's changes as git itself would write them. The service sends the hunks alone; without git's own lines
 * above them an added file, a deleted and a moved one would pass for changed ones. Nothing for a file without a
 * textual diff.
 */
export function commitDiffFileToPatch(file: CommitDiffFile): string {
  const { newPath, diff, newFile, deletedFile } = file
  // Only empty lines are cut off: one with blanks at either end is a line of the file.
  const body = hasLines(file) ? diff.replace(/^\n+|\n+$/g, '') : ''
  if (body.startsWith('diff --git')) return body
  const oldPath = newFile || deletedFile ? newPath : (file.oldPath ?? newPath)
  const moved = oldPath !== newPath
  if (!body && !moved) return ''

  const lines = [`diff --git a/${oldPath} b/${newPath}`]
  if (newFile) lines.push('new file mode 100644')
  if (deletedFile) lines.push('deleted file mode 100644')
  if (moved)
    lines.push(`similarity index ${body ? 99 : 100}%`, `rename from ${oldPath}`, `rename to ${newPath}`)
  if (!body) return lines.join('\n')
  if (!hasFileHeaders(body))
    lines.push(
      newFile ? '--- /dev/null' : `--- a/${oldPath}`,
      deletedFile ? '+++ /dev/null' : `+++ b/${newPath}`,
    )
  return [...lines, body].join('\n')
}

/** Whether the service sent lines. Of a picture it only says that "Binary files … differ". */
function hasLines({ diff }: CommitDiffFile): boolean {
  return diff.trim() !== '' && !/^\s*Binary files .* differ\s*$/.test(diff)
}

/** Looks only above the hunks, since a removed line "-- x" in them reads just like a header. */
function hasFileHeaders(body: string): boolean {
  const beforeHunks = body.split(/^@@ /m, 1)[0]!
  return /^--- /m.test(beforeHunks) && /^\+\+\+ /m.test(beforeHunks)
}

export function commitDiffFilesToPatches(files: readonly CommitDiffFile[]): CommitDiffPatch[] {
  return files.flatMap(file => {
    const patch = commitDiffFileToPatch(file)
    return patch ? { key: `${file.oldPath ?? ''}:${file.newPath}`, patch, path: file.newPath } : []
  })
}

/** GitLab sends at most this many of a commit's files. */
const MOST_FILES = 100

/** Whether lines were changed that the service didn't send. In a file that was only moved, none were. */
function lacksLines(file: CommitDiffFile): boolean {
  return !hasLines(file) && (file.diff.trim() !== '' || !commitDiffFileToPatch(file))
}

/** Names the files whose changes can't be shown, which a reader would otherwise take for unchanged. */
export function describeOmittedFiles(files: readonly CommitDiffFile[]): string {
  const omitted = files.filter(lacksLines).map(({ newPath }) => newPath)
  return [
    files.length >= MOST_FILES && `At most ${MOST_FILES} files are shown.`,
    omitted.length > 0 && `GitLab gives no lines of ${omitted.join(', ')}.`,
  ]
    .filter(Boolean)
    .join(' ')
}
