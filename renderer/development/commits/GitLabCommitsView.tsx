/*
 * Lets the reader browse, search and filter the stored commits and choose one to inspect. Two
 * prompts come first, for a missing connection and for no selected repository. After them one hook
 * holds the filters and the list, and another loads the diff of the chosen commit and reports it
 * to the parent. The parent in turn passes back the panel that stands beside the list.
 */
import './commits.css'
import { type ReactNode, useMemo } from 'react'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { Banner } from '../../foundation/components/Banner'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Heading } from '../../foundation/components/Heading'
import { SearchInput } from '../../foundation/components/SearchInput'
import { SearchableSelect } from '../../foundation/controls/select/SearchableSelect'
import { Select } from '../../foundation/controls/select/Select'
import { DevelopmentTools } from '../DevelopmentTools'
import { GitLabConnectPrompt } from '../GitLabConnectPrompt'
import { ListEnd } from '../ListEnd'
import { CommitList } from './CommitList'
import { IncompleteCommitsBanner } from './IncompleteCommitsBanner'
import { ALL_REPOS_VALUE } from './listShownCommits'
import { useCommitBrowser } from './useCommitBrowser'
import { type CommitInspection, useCommitInspection } from './useCommitInspection'

export interface GitLabCommitsViewProps {
  gitlabConnected: boolean
  jiraConnected: boolean
  projects: readonly GitLabProject[]
  /** Like the `initial` inputs, it counts only when the view opens. */
  scopedProjectId?: string
  initialAuthor?: string
  initialAuthorUserId?: string
  initialSearch?: string
  onCommitInspect: (inspection: CommitInspection) => void
  /** Stands beside the list. */
  inspectorPanel?: ReactNode
}

/** The commits stored here, and beside them the changes of the chosen one. */
export function GitLabCommitsView(props: GitLabCommitsViewProps) {
  // The checks are made here, outside CommitBrowser, so that its hooks don't run before there is
  // something to read. It also means that its state is lost when the connection or the last
  // selected repository goes away.
  if (!props.gitlabConnected)
    return <GitLabConnectPrompt message="Connect GitLab to browse synced commits." />
  if (!props.projects.some(({ selected }) => selected))
    return (
      <GitLabConnectPrompt message="Select at least one repository on the Repos view, then run Sync GitLab." />
    )
  return <CommitBrowser {...props} />
}

function CommitBrowser({
  jiraConnected,
  projects,
  onCommitInspect,
  inspectorPanel,
  ...initial
}: GitLabCommitsViewProps) {
  // The inspection comes first because the browser needs its loadCommitDiff: a commit found by a
  // search opens in the same way as a clicked one.
  const { chosenId, loadCommitDiff } = useCommitInspection(onCommitInspect)
  const browser = useCommitBrowser({ projects, onFind: loadCommitDiff, ...initial })
  const { projectId, author, authors, commits, loading, failure } = browser
  // Blanks alone don't count as a search, so an empty list then gets the message for no author or
  // for the chosen one.
  const searched = browser.search.trim() !== ''

  // Unselected repositories are left out. The first entry has a value of its own that stands for
  // all selected ones.
  const projectOptions = useMemo(
    () => [
      { value: ALL_REPOS_VALUE, label: 'All selected repos' },
      ...projects
        .filter(({ selected }) => selected)
        .map(({ id, pathWithNamespace }) => ({ value: id, label: pathWithNamespace })),
    ],
    [projects],
  )
  // Until the author names are there, the list holds the chosen author, so that the box can show a
  // name. With no author either, 'All authors' is the one option, and its empty value means that
  // there is no filter.
  const authorOptions = useMemo(() => {
    const names = authors ?? (author ? [author] : [])
    return [{ value: '', label: 'All authors' }, ...names.map(name => ({ value: name, label: name }))]
  }, [authors, author])

  // A failure stands above the list and doesn't remove commits that are already there. With no
  // commits, the empty state appears while loading or when nothing failed, so a failed read is not
  // passed off as an empty result. Its text goes by the first case that holds: loading, then a
  // search, then an author, and last the hint to sync. Rows name their repository when all
  // selected ones are listed, since with a single one the path would be the same in each row.
  return (
    <section className="commits">
      <DevelopmentTools>
        <SearchInput
          className="development-search"
          placeholder="Search commits (message, title, author)"
          value={browser.search}
          onChange={browser.setSearch}
        />
        <SearchableSelect
          className="commits__author"
          ariaLabel="Author"
          placeholder="All authors"
          searchPlaceholder="Search authors"
          value={author}
          options={authorOptions}
          onChange={browser.setAuthor}
        />
      </DevelopmentTools>
      <IncompleteCommitsBanner onChanged={browser.reload} />
      <div className="development-panes">
        <div className="development-pane">
          <header className="panel__head development-head">
            <Heading line label="Commits" title="Commit browser" />
            <p className="development-head__note cut">
              Browse commits across selected repos or filter to one project.
            </p>
            <Select
              variant="inline"
              ariaLabel="Repository"
              minMenuWidth={280}
              value={projectId}
              options={projectOptions}
              onChange={browser.setProjectId}
            />
          </header>
          {failure && <Banner tone="bad">{failure}</Banner>}
          {commits.length > 0 ? (
            <CommitList
              commits={commits}
              projects={projectId === ALL_REPOS_VALUE ? projects : undefined}
              chosenId={chosenId}
              jiraConnected={jiraConnected}
              end={<ListEnd {...browser.listed} what="commits" />}
              onChoose={loadCommitDiff}
            />
          ) : (
            (loading || !failure) && (
              <EmptyState>
                {loading
                  ? 'Loading commits…'
                  : searched
                    ? 'No commits match that search.'
                    : author
                      ? `No commits found for ${author} in the selected repos.`
                      : 'Run Sync GitLab on the Repos view to load commits for selected projects.'}
              </EmptyState>
            )
          )}
        </div>
        {inspectorPanel && <div className="development-pane">{inspectorPanel}</div>}
      </div>
    </section>
  )
}
