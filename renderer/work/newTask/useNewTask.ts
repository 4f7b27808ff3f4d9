import { useMemo, useState } from 'react'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { JiraCreateTicketInput, JiraDraftTicketDescriptionInput } from '../../../shared/jira/jiraTickets'
import { failureText } from '../../foundation/failureText'
import type { Unsaved } from '../../foundation/unsaved'
import { useDraft } from '../../foundation/useDraft'
import { useReplyOrFailure } from '../../foundation/useReplyOrFailure'

export interface NewTaskInputs {
  /** What is typed is kept under it until it is a ticket or given up, also while the dialog is gone. */
  draftKey: string
  jiraProjects: readonly Project[]
  defaultProjectId?: string
  /** Creates the ticket and shows it. */
  onCreate: (input: JiraCreateTicketInput) => Promise<unknown>
}

export type NewTask = ReturnType<typeof useNewTask>

interface TaskDraft {
  title: string
  description: string
  /** The description that the assistant's took the place of. */
  replaced?: string
  projectId?: string
  issueTypeId?: string
  /** An answer counts as long as this very record stands here. */
  running?: { step: string }
  failure?: string
}

const blank: TaskDraft = { title: '', description: '' }

function keepTexts({ running: _, failure: __, ...written }: TaskDraft): TaskDraft | undefined {
  return written.title.trim() || written.description.trim() ? written : undefined
}

function describeTask({ running }: TaskDraft): Unsaved {
  return { name: 'a new task', isSaving: running?.step === 'create' }
}

export function useNewTask({ draftKey, jiraProjects, defaultProjectId, onCreate }: NewTaskInputs) {
  const [draft = blank, change] = useDraft(draftKey, keepTexts, describeTask)
  const { title, description, projectId = defaultProjectId, running } = draft
  const project = jiraProjects.find(({ id }) => id === projectId)
  // What was begun in one space is for that one, also when another is shown by the time it is gone on with.
  const set = (fields: Partial<TaskDraft>) =>
    change(now => ({ ...(now ?? { ...blank, projectId }), ...fields }))

  // Choosing the same project again asks again: the first time may have failed.
  const [choice, setChoice] = useState({})
  const projectKey = project?.key
  const question = useMemo(() => projectKey && { projectKey, choice }, [projectKey, choice])
  const { reply: offered, failure: typesFailure } = useReplyOrFailure(
    question || undefined,
    asked => window.quartzMill.getBrainstormCreateMetadata(asked.projectKey),
    'Unable to load issue types.',
  )
  const issueTypes = offered ?? []
  const issueTypeId = (issueTypes.find(({ id }) => id === draft.issueTypeId) ?? issueTypes[0])?.id

  const canAssist = title.trim() !== '' && projectId !== undefined
  const canCreate = canAssist && project !== undefined && issueTypeId !== undefined

  /** Tells whether it went well and was still waited for: else what comes back doesn't change the draft. */
  async function run<Answer>(
    step: string,
    fallback: string,
    answer: () => Promise<Answer>,
    take: (now: TaskDraft, answer: Answer) => TaskDraft | undefined,
  ): Promise<boolean> {
    const mine = { step }
    const settle = (next: (now: TaskDraft) => TaskDraft | undefined) => {
      let isAwaited = false
      change(now => {
        isAwaited = now?.running === mine
        return now && isAwaited ? next({ ...now, running: undefined }) : now
      })
      return isAwaited
    }
    set({ running: mine, failure: undefined })
    try {
      const given = await answer()
      return settle(now => take(now, given))
    } catch (error) {
      settle(now => ({ ...now, failure: failureText(error, fallback) }))
      return false
    }
  }

  return {
    title,
    description,
    projectId,
    issueTypes,
    issueTypeId,
    loadingIssueTypes: project !== undefined && !offered && !typesFailure,
    failure: draft.failure ?? typesFailure,
    /** What runs: "create", or what the assistant was asked for. */
    step: running?.step,
    canAssist,
    canCreate,
    hasText: keepTexts(draft) !== undefined,
    setTitle: (text: string) => set({ title: text }),
    setDescription: (text: string) => set({ description: text }),
    selectIssueType: (id: string) => set({ issueTypeId: id }),

    selectProject(id: string) {
      // What the assistant writes for the project before would not fit.
      set({
        projectId: id,
        issueTypeId: undefined,
        failure: undefined,
        running: running?.step === 'create' ? running : undefined,
      })
      setChoice({})
    },

    /** Puts what the assistant writes in the place of the description. */
    async assist(
      step: string,
      fallback: string,
      request: Pick<JiraDraftTicketDescriptionInput, 'currentDescription' | 'steeringInstruction'> = {},
    ): Promise<boolean> {
      if (!canAssist || running) return false
      const input = { projectId, title: title.trim(), ...request }
      return run(
        step,
        fallback,
        () => window.quartzMill.draftJiraTicketDescription(input),
        (now, { description }) => ({
          ...now,
          description,
          replaced: now.description.trim() ? now.description : now.replaced,
        }),
      )
    },

    /** Puts back the description from before, and keeps the present one in its place. */
    undo:
      draft.replaced === undefined
        ? undefined
        : () => set({ description: draft.replaced, replaced: description }),

    async create() {
      if (!project || !issueTypeId || !canCreate || running) return
      const input = { projectKey: project.key, issueTypeId, title: title.trim(), description }
      await run(
        'create',
        'Unable to create the ticket in Jira.',
        () => onCreate(input),
        () => undefined,
      )
    },

    giveUp: () => change(() => undefined),
  }
}
