/*
 * Reads a project's repository over GitLab's API: folders, branches, single files and search hits.
 * Each function builds its path from the project's own, sends one request and reshapes the reply
 * into the types used elsewhere. None of them asks for a second page, so a long list ends at the
 * size asked for.
 */
import {
  type GitLabBranch,
  MOST_LISTED_ENTRIES,
  type RepositoryFileContent,
  type RepositoryTreeEntry,
} from '../../../shared/gitlab/gitlabRepositories'
import type { Site } from '../../http/accessSource'
import type { GitLabProjectRecord } from '../../store/gitlab/gitlabProjects'
import { gitlabRequest } from '../gitlabRequest'
import { projectPath } from './projects'

interface TreeReply {
  id: string
  name: string
  path: string
  mode: string
  /** "tree" for a folder, "blob" for a file, "commit" for a submodule. */
  type: string
}

/** The first entries of a folder, or of the root when none is named. */
export async function listGitLabRepositoryTree(
  site: Site,
  project: GitLabProjectRecord,
  ref: string,
  path?: string,
): Promise<RepositoryTreeEntry[]> {
  // An empty path is turned into undefined, which stands for the root just like a path left out.
  const entries = await gitlabRequest<TreeReply[]>(site, `${projectPath(project)}/repository/tree`, {
    ref,
    per_page: MOST_LISTED_ENTRIES,
    path: path || undefined,
  })
  return entries.map(({ id, name, path, mode, type }) => {
    // A submodule, which GitLab calls "commit", is passed on as a "blob" here, so callers can't
    // tell it from a file.
    return { id, name, path, mode, type: type === 'tree' ? 'tree' : 'blob' }
  })
}

interface BranchReply {
  name: string
  default?: boolean
  web_url?: string
}

/** The first branches of a project by name. */
export async function listGitLabBranches(site: Site, project: GitLabProjectRecord): Promise<GitLabBranch[]> {
  const branches = await gitlabRequest<BranchReply[]>(site, `${projectPath(project)}/repository/branches`, {
    per_page: MOST_LISTED_ENTRIES,
  })
  return branches.map(branch => ({ name: branch.name, default: branch.default, webUrl: branch.web_url }))
}

interface FileReply {
  content: string
  encoding: string
  size?: number
}

export async function getGitLabRepositoryFile(
  site: Site,
  project: GitLabProjectRecord,
  ref: string,
  filePath: string,
): Promise<RepositoryFileContent> {
  // The file's path has to be one part of the address, so its slashes are encoded too: "docs/a
  // b.md" becomes "docs%2Fa%20b.md".
  const path = `${projectPath(project)}/repository/files/${encodeURIComponent(filePath)}`
  const { content, encoding, size } = await gitlabRequest<FileReply>(site, path, { ref })
  // Bytes that aren't valid UTF-8 become replacement characters, so a binary file can't be
  // restored from this text.
  const text = encoding === 'base64' ? Buffer.from(content, 'base64').toString('utf8') : content
  // The encoding describes the decoded text, not the reply, while the size is the one GitLab gave
  // and may differ from the text's length.
  return { path: filePath, ref, content: text, encoding: 'text', size }
}

interface BlobReply {
  path?: string
  filename?: string
  ref?: string
  data?: string
  startline?: number
}

export interface BlobMatch {
  path: string
  ref: string
  snippet: string
  /** The line in which the snippet begins, two above what was found. */
  startLine?: number
}

/**
 * Counted in characters of the string, after trimming.
 */
const LONGEST_SNIPPET = 800

export async function searchGitLabProjectBlobs(
  site: Site,
  project: GitLabProjectRecord,
  query: string,
  limit = 20,
): Promise<BlobMatch[]> {
  const matches = await gitlabRequest<BlobReply[]>(site, `${projectPath(project)}/search`, {
    scope: 'blobs',
    search: query,
    per_page: limit,
  })
  // Cuts the list again, so the limit holds even if a reply has more. A hit without a ref gets the
  // default branch, or "HEAD" if the project has none.
  return matches.slice(0, limit).map(({ path, filename, ref, data = '', startline }) => ({
    path: path ?? filename ?? 'unknown',
    ref: ref ?? project.defaultBranch ?? 'HEAD',
    snippet: data.trim().slice(0, LONGEST_SNIPPET),
    startLine: startline,
  }))
}
