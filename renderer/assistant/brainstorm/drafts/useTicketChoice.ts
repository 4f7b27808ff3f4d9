import { useRef, useState } from 'react'
import type { BrainstormIssueTypeOption } from '../../../../shared/assistant/brainstorm'
import type { Project } from '../../../../shared/jira/jiraProjects'
import { failureText } from '../../../foundation/failureText'

interface Choice {
  projectId?: string
  issueTypes: readonly BrainstormIssueTypeOption[]
  issueTypeId?: string
  loading: boolean
}

/**
 * The Jira project and the issue type that are chosen for a draft's ticket. Once a project is chosen, the type is the
 * one that the assistant suggested, or the project's first if it doesn't have that.
 */
export function useTicketChoice(
  suggestedType: string | null | undefined,
  jiraProjects: readonly Project[],
  onMessage: (message: string | undefined) => void,
) {
  const [choice, setChoice] = useState<Choice>({ issueTypes: [], loading: false })
  const latestProjectId = useRef<string>(undefined)
  return {
    ...choice,

    async onProject(projectId: string) {
      latestProjectId.current = projectId
      const project = jiraProjects.find(({ id }) => id === projectId)
      setChoice({ projectId, issueTypes: [], loading: project !== undefined })
      onMessage(undefined)
      if (!project) return
      try {
        const issueTypes = await window.quartzMill.getBrainstormCreateMetadata(project.key)
        const suggested = issueTypes.find(({ name }) => name.toLowerCase() === suggestedType?.toLowerCase())
        const issueTypeId = (suggested ?? issueTypes[0])?.id
        if (latestProjectId.current !== projectId) return
        setChoice({ projectId, issueTypes, issueTypeId, loading: false })
      } catch (error) {
        if (latestProjectId.current !== projectId) return
        setChoice({ projectId, issueTypes: [], loading: false })
        onMessage(failureText(error, 'Unable to load issue types.'))
      }
    },

    onIssueType(issueTypeId: string) {
      setChoice(now => ({ ...now, issueTypeId }))
    },
  }
}
