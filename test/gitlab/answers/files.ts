/*
 * Reads branches, folders, files and search hits out of a project's repository. Every route gets
 * its access and its git functions from needRepository, then shapes git's plain output into
 * GitLab's fields. Where a command of git may fail because something doesn't exist, the failure is
 * turned into empty output first, which then means a 404 or, for a search, an empty list.
 */
import { createHash } from 'node:crypto'
import { listPage } from '../listPage'
import { notFound, refuse } from '../refusals'
import type { Routes } from '../site'
import { needRepository } from './commits'

export const fileRoutes: Routes = {
  'GET /api/v4/projects/{project}/repository/branches': async call => {
    const { project, git } = needRepository(call)
    // Limited to refs/heads, so tags don't turn up among the branches.
    const names = (await git('for-each-ref', '--format=%(refname:short)', 'refs/heads'))
      .split('\n')
      .filter(Boolean)
    return listPage(call, names, name => ({
      name,
      merged: false,
      protected: name === project.defaultBranch,
      default: name === project.defaultBranch,
      can_push: true,
      web_url: `${call.site.url}/${project.path}/-/tree/${encodeURIComponent(name)}`,
    }))
  },

  'GET /api/v4/projects/{project}/repository/tree': async call => {
    const { project, git } = needRepository(call)
    const ref = call.query.get('ref') || project.defaultBranch
    // Trailing slashes go, and exactly one is put back for git: "src/" lists what is in the
    // folder, while "src" would list just the folder's own entry. A path of "/" becomes empty and
    // means the top folder.
    const folder = call.query.get('path')?.replace(/\/+$/, '')
    const listed = await git('ls-tree', ref, '--', ...(folder ? [`${folder}/`] : [])).catch(() => '')
    // An unknown ref, a missing folder and an empty tree all end here, as each leaves no output.
    if (!listed) throw notFound('Tree', `there is no folder "${folder ?? ''}" at "${ref}"`)
    const entries = listed.split('\n').filter(Boolean)
    const kinds = ['tree', 'blob', 'commit']
    // The kind is the second word of a line. Folders come first, then files, then submodules,
    // which git calls commits. Sorting is stable, so git's order by name holds within each kind.
    const rankOf = (line: string) => kinds.indexOf(line.split(' ')[1]!)
    return listPage(
      call,
      entries.toSorted((a, b) => rankOf(a) - rankOf(b)),
      line => {
        // A line reads "100644 blob 1a2b", a tab and the path, so the tab has to be split first: a
        // path may contain spaces.
        const [facts = '', path = ''] = line.split('\t')
        const [mode, type, id] = facts.split(' ')
        return { id, name: path.split('/').at(-1), type, path, mode }
      },
    )
  },

  'GET /api/v4/projects/{project}/repository/files/{path}': async call => {
    const { git, read } = needRepository(call)
    const { path = '' } = call.params
    const ref = call.query.get('ref')
    if (!ref) throw refuse(400, 'ref is missing')
    // Resolves the path at that ref to the id of its content, which both the next command and the
    // reply use.
    const blob = await git('rev-parse', '--verify', '--quiet', `${ref}:${path}`).catch(() => '')
    if (!blob) throw notFound('File', `there is no file "${path}" at "${ref}"`)
    // Uses read, not git: decoding to text would spoil binary files, and with them the size in
    // bytes and the checksum.
    const content = await read('cat-file', 'blob', blob.trim())
    return {
      body: {
        file_name: path.split('/').at(-1),
        file_path: path,
        size: content.length,
        encoding: 'base64',
        content: content.toString('base64'),
        content_sha256: createHash('sha256').update(content).digest('hex'),
        ref,
        blob_id: blob.trim(),
      },
    }
  },

  /** Each hit with the two lines above it and below it, so it begins before the line that was looked for. */
  'GET /api/v4/projects/{project}/search': async call => {
    const { project, git } = needRepository(call)
    if (call.query.get('scope') !== 'blobs') throw refuse(400, 'scope does not have a valid value')
    const ref = call.query.get('ref') || project.defaultBranch
    const search = call.query.get('search') ?? ''
    // Searches for the literal text in any case and skips binary files. Git ends with an error
    // code when nothing matches, so the failure becomes an empty list. The -e keeps a search that
    // starts with a dash from being an option.
    const found = await git('grep', '-n', '-z', '-i', '-I', '-F', '-C2', '-e', search, ref, '--').catch(
      () => '',
    )
    // Git puts a line of two dashes between groups of neighbouring lines, so hits close to each
    // other come as one.
    return listPage(call, found.split(/^--\n/m).filter(Boolean), hit => {
      const lines = hit
        .split('\n')
        .filter(Boolean)
        .map(line => {
          const [place = '', number, text] = line.split('\0')
          // Git writes the ref and a colon before the path: for "main" the first 5 characters of
          // "main:src/a.ts" are cut off.
          return { path: place.slice(ref.length + 1), number: Number(number), text }
        })
      const { path, number } = lines[0]!
      return {
        basename: path.replace(/\.[^./]+$/, ''),
        data: lines.map(({ text }) => `${text}\n`).join(''),
        path,
        filename: path,
        id: null,
        ref,
        startline: number,
        project_id: project.id,
      }
    })
  },
}
