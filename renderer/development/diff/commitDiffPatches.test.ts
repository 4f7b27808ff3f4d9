/*
 * Checks how a file's changes become a git patch, and how files without lines are named instead.
 * The table compares whole patches, line by line as git would write them; the last test covers
 * lists of files, including the limit on their number.
 */
import { expect, test } from 'vitest'
import { commitDiffFilesToPatches, commitDiffFileToPatch, describeOmittedFiles } from './commitDiffPatches'

/**
 * The smallest useful hunk: one line replaced by another.
 */
const hunk = '@@ -1 +1 @@\n-a\n+b'

// Each patch is a list of lines, joined before comparing. The rows also pin edge cases: newlines
// around a diff are cut off, a deleted file ignores its differing oldPath, a move has similarity
// 99% with a hunk and 100% without, and a whole patch is kept even where its paths differ from
// newPath.
test.each([
  {
    name: 'a changed file',
    file: { oldPath: 'src/app', newPath: 'src/app', diff: `\n${hunk}\n\n` },
    patch: ['diff --git a/src/app b/src/app', '--- a/src/app', '+++ b/src/app', hunk],
  },
  {
    name: 'an added file',
    file: { newPath: 'docs/new', diff: hunk, newFile: true },
    patch: [
      'diff --git a/docs/new b/docs/new',
      'new file mode 100644',
      '--- /dev/null',
      '+++ b/docs/new',
      hunk,
    ],
  },
  {
    name: 'a deleted file',
    file: { oldPath: 'elsewhere', newPath: 'old/gone', diff: hunk, deletedFile: true },
    patch: [
      'diff --git a/old/gone b/old/gone',
      'deleted file mode 100644',
      '--- a/old/gone',
      '+++ /dev/null',
      hunk,
    ],
  },
  {
    name: 'a moved and changed file',
    file: { oldPath: 'a1', newPath: 'b1', diff: hunk, renamedFile: true },
    patch: [
      'diff --git a/a1 b/b1',
      'similarity index 99%',
      'rename from a1',
      'rename to b1',
      '--- a/a1',
      '+++ b/b1',
      hunk,
    ],
  },
  {
    name: 'a file that was only moved',
    file: { oldPath: 'a1', newPath: 'b1', diff: '', renamedFile: true },
    patch: ['diff --git a/a1 b/b1', 'similarity index 100%', 'rename from a1', 'rename to b1'],
  },
  {
    name: 'a diff that brings its file headers',
    file: { oldPath: 'x', newPath: 'x', diff: `--- a/x\n+++ b/x\n${hunk}` },
    patch: ['diff --git a/x b/x', '--- a/x', '+++ b/x', hunk],
  },
  {
    name: 'lines of a file that look like headers, and blank ones at its end',
    file: { oldPath: 'x.sql', newPath: 'x.sql', diff: '@@ -1,2 +1,2 @@\n--- old\n+++ new\n \n' },
    patch: [
      'diff --git a/x.sql b/x.sql',
      '--- a/x.sql',
      '+++ b/x.sql',
      '@@ -1,2 +1,2 @@',
      '--- old',
      '+++ new',
      ' ',
    ],
  },
  {
    name: 'a whole patch',
    file: { newPath: 'y', diff: `diff --git a/x b/x\n${hunk}` },
    patch: ['diff --git a/x b/x', hunk],
  },
])('$name reads as git writes it', ({ file, patch }) => {
  expect(commitDiffFileToPatch(file)).toBe(patch.join('\n'))
})

test('a file without a textual diff has no patch, but is named', () => {
  // The first diff is blank and the third only says that binary files differ, so neither has
  // lines. The second has a hunk, and its differing paths make it a move even without renamedFile.
  const files = [
    { oldPath: 'logo.png', newPath: 'logo.png', diff: ' \n' },
    { oldPath: 'a', newPath: 'b', diff: hunk },
    { oldPath: 'a.png', newPath: 'a.png', diff: 'Binary files a/a.png and b/a.png differ\n' },
  ]
  // The key joins the old and the new path, while path is the new one alone.
  expect(commitDiffFilesToPatches(files).map(({ key, path }) => [key, path])).toEqual([['a:b', 'b']])
  expect(describeOmittedFiles(files)).toBe('GitLab gives no lines of logo.png, a.png.')
  // The moved file alone has its lines, so there is nothing to tell.
  expect(describeOmittedFiles(files.slice(1, 2))).toBe('')
  // Exactly 100 files already reach the limit. All of them have lines, so only the sentence about
  // the limit appears.
  const many = Array.from({ length: 100 }, () => files[1]!)
  expect(describeOmittedFiles(many)).toBe('At most 100 files are shown.')
})
