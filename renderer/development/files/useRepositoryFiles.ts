import { useRef, useState } from 'react'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import type { RepositoryFileContent, RepositoryTreeEntry } from '../../../shared/gitlab/gitlabRepositories'
import { failureText } from '../../foundation/failureText'
import { useNewestReply } from '../../foundation/useNewestReply'
import { useStateOf } from '../../foundation/useStateOf'

interface Browsing {
  ref: string
  /** The folder that is listed; nothing for the root. */
  path?: string
  entries?: RepositoryTreeEntry[]
  /** The branch or tag that the entries are of. Another one may have been chosen since. */
  entriesRef?: string
  treeState: 'idle' | 'loading' | 'error'
  treeFailure?: string
  file?: RepositoryFileContent
  /** The path of the file that was asked for last. */
  chosenPath?: string
  fileState: 'idle' | 'loading' | 'error'
  fileFailure?: string
}

/** Reads one repository at one ref, folder by folder. It starts anew with each repository. */
export function useRepositoryFiles(project: GitLabProject | undefined) {
  const [browsing, setBrowsing] = useStateOf<Browsing>(project?.id, {
    ref: project?.defaultBranch ?? 'main',
    treeState: 'idle',
    fileState: 'idle',
  })
  const change = (fields: Partial<Browsing>) => setBrowsing(current => ({ ...current, ...fields }))
  const branches = useNewestReply(project?.id, (id: string) => window.quartzMill.listGitLabBranches(id)) ?? []

  // An answer counts while nothing newer was asked, and while the repository is the same.
  const [shownProject, setShownProject] = useState(project?.id)
  const newest = useRef({ tree: 0, file: 0 })
  if (project?.id !== shownProject) {
    setShownProject(project?.id)
    newest.current = { tree: newest.current.tree + 1, file: newest.current.file + 1 }
  }

  async function loadTree(path?: string) {
    const { ref } = browsing
    if (!project || !ref) return
    const turn = ++newest.current.tree
    change({ treeState: 'loading', treeFailure: undefined })
    try {
      const input = { projectId: project.id, ref, ...(path && { path }) }
      const entries = await window.quartzMill.listGitLabRepositoryTree(input)
      if (turn === newest.current.tree) change({ entries, entriesRef: ref, path, treeState: 'idle' })
    } catch (error) {
      const treeFailure = failureText(error, 'Unable to load the folder.')
      if (turn === newest.current.tree) change({ treeState: 'error', treeFailure })
    }
  }

  async function openFile(path: string) {
    const { ref } = browsing
    if (!project || !ref) return
    const turn = ++newest.current.file
    change({ chosenPath: path, fileState: 'loading', fileFailure: undefined })
    try {
      const file = await window.quartzMill.getGitLabRepositoryFile({ projectId: project.id, ref, path })
      if (turn === newest.current.file) change({ file, fileState: 'idle' })
    } catch (error) {
      if (turn !== newest.current.file) return
      // The file read before is still shown, so it is the chosen one again.
      const fileFailure = `${path}: ${failureText(error, 'Unable to load the file.')}`
      setBrowsing(current => ({
        ...current,
        chosenPath: current.file?.path,
        fileState: 'error',
        fileFailure,
      }))
    }
  }

  return { ...browsing, branches, setRef: (ref: string) => change({ ref }), loadTree, openFile }
}
