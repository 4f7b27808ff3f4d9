import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { GITLAB_COMMITS_LIST_LIMIT_DEFAULT, type GitCommit } from '../../../shared/gitlab/gitlabCommits'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { failureText } from '../../foundation/failureText'
import { useNewestReply } from '../../foundation/useNewestReply'
import { useReplyOrFailure } from '../../foundation/useReplyOrFailure'
import { useSettledText } from '../../foundation/useSettledText'
import { ALL_REPOS_VALUE, findSearchedCommit, listShownCommits } from './listShownCommits'

const SEARCH_LIMIT = 80

interface CommitBrowserInputs {
  projects: readonly GitLabProject[]
  scopedProjectId?: string
  initialAuthor?: string
  /** Who goes by that name: then all of their commits count, whatever name they are signed with. */
  initialAuthorUserId?: string
  initialSearch?: string
  /** Takes the commit that the initial search was made for. */
  onFind: (commit: GitCommit) => void
}

interface LoadedCommits {
  question: string
  commits: GitCommit[]
  failure?: string
}

/** What is asked of the store and shown of it. The given filters count only when the view opens. */
export function useCommitBrowser({
  projects,
  scopedProjectId = ALL_REPOS_VALUE,
  initialAuthor = '',
  initialAuthorUserId,
  initialSearch = '',
  onFind,
}: CommitBrowserInputs) {
  const [projectId, setProjectId] = useState(scopedProjectId)
  const [chosenAuthor, setAuthor] = useState(initialAuthor)
  const [search, setSearch] = useState(initialSearch)
  const [reading, setReading] = useState(0)

  // The projects come anew when a sync has ended, and with it new commits.
  const [shownProjects, setShownProjects] = useState(projects)
  if (projects !== shownProjects) {
    setShownProjects(projects)
    setReading(reading + 1)
  }

  const projectIds = useMemo(
    () => (projectId ? [projectId] : projects.filter(({ selected }) => selected).map(({ id }) => id)),
    [projects, projectId],
  )
  // Questions are texts: lists made anew would be asked anew.
  const scope = projectIds.length > 0 ? JSON.stringify({ projectIds, reading }) : undefined

  const signed = useNewestReply(scope, () => window.quartzMill.listGitLabCommitAuthors({ projectIds }))
  const authors = useMemo(
    () =>
      initialAuthorUserId && signed && !signed.includes(initialAuthor) ? [initialAuthor, ...signed] : signed,
    [initialAuthorUserId, initialAuthor, signed],
  )
  const author = authors && !authors.includes(chosenAuthor) ? '' : chosenAuthor
  if (author !== chosenAuthor) setAuthor(author)
  const authorUserId = author === initialAuthor ? initialAuthorUserId : undefined

  const question = scope && JSON.stringify([scope, author])
  const shownBefore = useRef<GitCommit[]>([])
  const loaded = useNewestReply(
    question,
    async (asked: string): Promise<LoadedCommits> => {
      try {
        const commits = await window.quartzMill.listGitLabCommits({
          projectIds,
          ...(authorUserId ? { authorUserIds: [authorUserId] } : author && { authorName: author }),
          limit: GITLAB_COMMITS_LIST_LIMIT_DEFAULT,
        })
        shownBefore.current = commits
        return { question: asked, commits }
      } catch (error) {
        const failure = failureText(error, 'Unable to load commits.')
        return { question: asked, commits: shownBefore.current, failure }
      }
    },
    { keepLast: true },
  )

  const wanted = useSettledText(search.trim())
  // What another screen searches for may lie outside of what is chosen here.
  const isGiven = wanted === initialSearch.trim()
  const within = isGiven
    ? undefined
    : { projectIds, authorName: authorUserId ? undefined : author || undefined }
  const { reply: found, failure: searchFailure } = useReplyOrFailure(
    search.trim() && wanted ? JSON.stringify([wanted, within]) : undefined,
    () => window.quartzMill.searchGitLabCommits(wanted, SEARCH_LIMIT, within),
    'Unable to search commits.',
    { keepLast: true },
  )

  const inspectSearched = useEffectEvent((commits: GitCommit[]) => {
    const searched = initialSearch && findSearchedCommit(commits, initialSearch)
    if (searched) onFind(searched)
  })
  const searchedFor = useRef(false)
  useEffect(() => {
    if (!found || searchedFor.current) return
    searchedFor.current = true
    inspectSearched(found)
  }, [found])

  const source = found ?? loaded?.commits
  const commits = useMemo(() => {
    const names = authorUserId ? loaded?.commits.map(({ authorName }) => authorName) : author && [author]
    return listShownCommits(source ?? [], projectIds, names ? new Set(names) : undefined)
  }, [source, projectIds, author, authorUserId, loaded])
  return {
    projectId,
    setProjectId,
    author,
    authors,
    setAuthor,
    search,
    setSearch,
    commits,
    /** Of what was asked for, and of what was answered at most. */
    listed: found
      ? { count: found.length, most: SEARCH_LIMIT }
      : { count: loaded?.commits.length ?? 0, most: GITLAB_COMMITS_LIST_LIMIT_DEFAULT },
    loading: question !== undefined && loaded?.question !== question,
    failure: searchFailure ?? loaded?.failure,
    reload: () => setReading(count => count + 1),
  }
}
