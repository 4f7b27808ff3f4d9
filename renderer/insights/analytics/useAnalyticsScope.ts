/*
 * Holds the filters of the analytics screen as state and works out from them, on each render, the
 * request to ask with. Selected repositories and spaces become options, and the chosen ids are
 * matched against these options before they enter the request. The caller changes a filter through
 * the returned setters, and the next render yields the new request.
 */
import { useMemo, useState } from 'react'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import type { AnalyticsQueryInput } from '../../../shared/insights/analytics'
import type { Project } from '../../../shared/jira/jiraProjects'
import { useStateOf } from '../../foundation/useStateOf'
import { listJiraSpaceOptions } from '../../model/spaces'
import { initialTimeWindow, type ScopeOption, scopedSelectionIds, windowInput } from './model/analyticsScope'

interface ScopeInputs {
  activeJiraSpaceId?: string
  jiraProjects: readonly Project[]
  gitlabProjects: readonly GitLabProject[]
}

export type AnalyticsScope = ReturnType<typeof useAnalyticsScope>

/** Which time, repositories and spaces the screen asks about. Where none is chosen, it asks about all of them. */
export function useAnalyticsScope({ activeJiraSpaceId, jiraProjects, gitlabProjects }: ScopeInputs) {
  const [window, setWindow] = useState(initialTimeWindow)
  const [gitlabProjectIds, setGitlabProjectIds] = useState<string[]>([])
  // Starts with the active Jira space as the only choice, or with an empty list when no space is
  // active.
  const [jiraProjectIds, setJiraProjectIds] = useStateOf<string[]>(
    activeJiraSpaceId,
    activeJiraSpaceId ? [activeJiraSpaceId] : [],
  )
  const repoOptions = useMemo<ScopeOption[]>(
    () =>
      gitlabProjects
        .filter(({ selected }) => selected)
        .map(({ id, pathWithNamespace }) => ({ value: id, label: pathWithNamespace })),
    [gitlabProjects],
  )
  const spaceOptions = useMemo<ScopeOption[]>(
    () => listJiraSpaceOptions(jiraProjects.filter(({ selected }) => selected)),
    [jiraProjects],
  )
  const repos = scopedSelectionIds(gitlabProjectIds, repoOptions)
  const spaces = scopedSelectionIds(jiraProjectIds, spaceOptions)
  // A selection that comes back undefined adds no key at all. The object is new on each render,
  // but useAnalytics compares requests by their JSON text, so equal content isn't sent again.
  const request: AnalyticsQueryInput = {
    timeScope: window.timeScope,
    ...(repos && { gitlabProjectIds: repos }),
    ...(spaces && { jiraProjectIds: spaces }),
    ...windowInput(window),
  }
  return {
    window,
    // Merges into the current window through an updater, so two partial changes made before the
    // next render both count.
    changeWindow: (change: Partial<typeof window>) => setWindow(current => ({ ...current, ...change })),
    gitlabProjectIds,
    setGitlabProjectIds,
    jiraProjectIds,
    setJiraProjectIds,
    repoOptions,
    spaceOptions,
    request,
  }
}
