import { useMemo, useState } from 'react'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { JiraCreateTicketInput, JiraDraftTicketDescriptionInput } from '../../../shared/jira/jiraTickets'
import { failureText } from '../../foundation/failureText'
import type { Unsaved } from '../../foundation/unsaved'
import { useDraft } from '../../foundation/useDraft'
import { useReplyOrFailure } from '../../foundation/useReplyOrFailure'

export interface NewTaskInputs {
  /** What is typed is kept under this key until it is a ticket or discarded, also while the dialog is closed. */
  draftKey: string
  jiraProjects: readonly Project[]
  defaultProjectId?: string
  /** Creates the ticket and shows it. */
  onCreate: (input: JiraCreateTicketInput) => Promise<unknown>
}

export type NewTask = ReturnType<typeof useNewTask>

/** The text that the assistant is to change, and how. */
export type DescriptionChange = Pick<
  JiraDraftTicketDescriptionInput,
  'currentDescription' | 'steeringInstruction'
>

interface TaskDraft {
  title: string
  description: string
  /** The description that the assistant's text has replaced, to bring it back. */
  replaced?: string
  projectId?: string
  issueTypeId?: string
  /** The request under way. Its answer counts only while this very record stands here. */
  running?: { step: string }
  failure?: string
}

const blank: TaskDraft = { title: '', description: '' }

interface TaskRequest<Answer> {
  step: string
  /** Shown if the request fails without saying why. */
  fallback: string
  ask: () => Promise<Answer>
  /** What the answer makes of the draft, undefined if it ends the draft. */
  take: (draft: TaskDraft, answer: Answer) => TaskDraft | undefined
}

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
  // A task that was begun in one Jira space stays there, also when another space is shown by the time it is finished.
  const set = (fields: Partial<TaskDraft>) =>
    change(now => ({ ...(now ?? { ...blank, projectId }), ...fields }))

  // Choosing the same project again asks for its issue types again, since the first request may have failed.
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

  /**
   * Returns whether the request went well and its answer was still waited for. Once another project is chosen or the
   * task is discarded, the answer changes nothing.
   */
  async function run<Answer>({ step, fallback, ask, take }: TaskRequest<Answer>): Promise<boolean> {
    const request = { step }
    const settle = (next: (now: TaskDraft) => TaskDraft | undefined) => {
      let isAwaited = false
      change(now => {
        isAwaited = now?.running === request
        return now && isAwaited ? next({ ...now, running: undefined }) : now
      })
      return isAwaited
    }
    set({ running: request, failure: undefined })
    try {
      const answer = await ask()
      return settle(now => take(now, answer))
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
    /** What is under way: "create", or what the assistant was asked for. */
    step: running?.step,
    canAssist,
    canCreate,
    hasText: keepTexts(draft) !== undefined,
    setTitle: (text: string) => set({ title: text }),
    setDescription: (text: string) => set({ description: text }),
    selectIssueType: (id: string) => set({ issueTypeId: id }),

    selectProject(id: string) {
      // What the assistant is still writing is for the project before, so it is no longer waited for.
      set({
        projectId: id,
        issueTypeId: undefined,
        failure: undefined,
        running: running?.step === 'create' ? running : undefined,
      })
      setChoice({})
    },

    /** Puts what the assistant writes in the place of the description. */
    async assist(step: string, fallback: string, change: DescriptionChange = {}): Promise<boolean> {
      if (!canAssist || running) return false
      const input = { projectId, title: title.trim(), ...change }
      return run({
        step,
        fallback,
        ask: () => window.quartzMill.draftJiraTicketDescription(input),
        take: (now, { description }) => ({
          ...now,
          description,
          replaced: now.description.trim() ? now.description : now.replaced,
        }),
      })
    },

    /** Swaps the description with the one before it, so that a second undo brings it back. */
    undo:
      draft.replaced === undefined
        ? undefined
        : () => set({ description: draft.replaced, replaced: description }),

    async create() {
      if (!project || !issueTypeId || !canCreate || running) return
      const input = { projectKey: project.key, issueTypeId, title: title.trim(), description }
      await run({
        step: 'create',
        fallback: 'Unable to create the ticket in Jira.',
        ask: () => onCreate(input),
        take: () => undefined,
      })
    },

    giveUp: () => change(() => undefined),
  }
}
