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
  /** The GitLab user who goes by that name. All of their commits are listed, whatever name they are signed with. */
  initialAuthorUserId?: string
  initialSearch?: string
  /** Called with the commit that the initial search was made for. */
  onFind: (commit: GitCommit) => void
}

interface LoadedCommits {
  question: string
  commits: GitCommit[]
  failure?: string
}

/** The filters of the commit browser, and the stored commits that pass them. The inputs only say how it begins. */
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
  // Goes up when there may be new commits, so that they are read again.
  const [reading, setReading] = useState(0)

  // When a sync has ended, there is a new list of projects, and there may be new commits.
  const [shownProjects, setShownProjects] = useState(projects)
  if (projects !== shownProjects) {
    setShownProjects(projects)
    setReading(reading + 1)
  }

  const projectIds = useMemo(
    () => (projectId ? [projectId] : projects.filter(({ selected }) => selected).map(({ id }) => id)),
    [projects, projectId],
  )
  // A text stays the same question when it is made anew. A list would be asked again each time.
  const scope = projectIds.length > 0 ? JSON.stringify({ projectIds, reading }) : undefined

  const storedAuthors = useNewestReply(scope, () => window.quartzMill.listGitLabCommitAuthors({ projectIds }))
  const authors = useMemo(() => {
    // A person whom another screen asks for may have signed no commit with the name that is used there.
    const lacksInitial = initialAuthorUserId && storedAuthors && !storedAuthors.includes(initialAuthor)
    return lacksInitial ? [initialAuthor, ...storedAuthors] : storedAuthors
  }, [initialAuthorUserId, initialAuthor, storedAuthors])
  const author = authors && !authors.includes(chosenAuthor) ? '' : chosenAuthor
  if (author !== chosenAuthor) setAuthor(author)
  const authorUserId = author === initialAuthor ? initialAuthorUserId : undefined

  const question = scope && JSON.stringify([scope, author])
  // When reading fails, the commits that were read before stay in the list.
  const lastCommits = useRef<GitCommit[]>([])
  const loaded = useNewestReply(
    question,
    async (asked: string): Promise<LoadedCommits> => {
      try {
        const commits = await window.quartzMill.listGitLabCommits({
          projectIds,
          ...(authorUserId ? { authorUserIds: [authorUserId] } : author && { authorName: author }),
          limit: GITLAB_COMMITS_LIST_LIMIT_DEFAULT,
        })
        lastCommits.current = commits
        return { question: asked, commits }
      } catch (error) {
        const failure = failureText(error, 'Unable to load commits.')
        return { question: asked, commits: lastCommits.current, failure }
      }
    },
    { keepLast: true },
  )

  const wanted = useSettledText(search.trim())
  // What another screen searches for may lie outside of the filters, so they don't limit that search.
  const isInitialSearch = wanted === initialSearch.trim()
  const within = isInitialSearch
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
  // Only the first search is the one that another screen asked for.
  const hasSearched = useRef(false)
  useEffect(() => {
    if (!found || hasSearched.current) return
    hasSearched.current = true
    inspectSearched(found)
  }, [found])

  const source = found ?? loaded?.commits
  const commits = useMemo(() => {
    // The names of a GitLab user are those on the commits that were read for that user.
    const namesOfUser = loaded?.commits.map(({ authorName }) => authorName)
    const chosenNames = author ? [author] : undefined
    const names = authorUserId ? namesOfUser : chosenNames
    return listShownCommits(source ?? [], projectIds, names && new Set(names))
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
    /** How many commits were read, and how many are read at most. */
    listed: found
      ? { count: found.length, most: SEARCH_LIMIT }
      : { count: loaded?.commits.length ?? 0, most: GITLAB_COMMITS_LIST_LIMIT_DEFAULT },
    loading: question !== undefined && loaded?.question !== question,
    failure: searchFailure ?? loaded?.failure,
    reload: () => setReading(count => count + 1),
  }
}
