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

/** Where a draft will be created, and as what: the assistant's suggestion, where the project has it. */
export function useTicketChoice(
  suggestedType: string | null | undefined,
  jiraProjects: readonly Project[],
  onMessage: (message: string | undefined) => void,
) {
  const [choice, setChoice] = useState<Choice>({ issueTypes: [], loading: false })
  const newest = useRef<string>(undefined)
  return {
    ...choice,

    async onProject(projectId: string) {
      newest.current = projectId
      const project = jiraProjects.find(({ id }) => id === projectId)
      setChoice({ projectId, issueTypes: [], loading: project !== undefined })
      onMessage(undefined)
      if (!project) return
      try {
        const issueTypes = await window.quartzMill.getBrainstormCreateMetadata(project.key)
        const suggested = issueTypes.find(({ name }) => name.toLowerCase() === suggestedType?.toLowerCase())
        const issueTypeId = (suggested ?? issueTypes[0])?.id
        if (newest.current === projectId) setChoice({ projectId, issueTypes, issueTypeId, loading: false })
      } catch (error) {
        if (newest.current !== projectId) return
        setChoice({ projectId, issueTypes: [], loading: false })
        onMessage(failureText(error, 'Unable to load issue types.'))
      }
    },

    onIssueType(issueTypeId: string) {
      setChoice(now => ({ ...now, issueTypeId }))
    },
  }
}
