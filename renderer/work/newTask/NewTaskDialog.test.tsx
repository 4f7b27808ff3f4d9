/*
 * Plays through the New Task dialog in a browser: drafting, steering, undoing, creating, and
 * closing at awkward moments. The calls to the assistant and to Jira are mocks, put on
 * window.quartzMill or passed as props, and heldAnswer keeps a reply back until the test gives it
 * or lets it fail. The draft is kept under one key outside the dialog, so a test can take the
 * dialog away and draw it again to see what has stayed.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { Project } from '../../../shared/jira/jiraProjects'
import { draw } from '../../foundation/testing/draw'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { forgetDrafts } from '../../foundation/useDraft'
import { NewTaskDialog } from './NewTaskDialog'

// The tests share one draft key, so text left by one would otherwise show up in the next.
beforeEach(() => forgetDrafts())

const jiraProjects = ['PAY', 'OPS'].map(key => ({ id: key.toLowerCase(), key, name: key })) as Project[]
/**
 * The types differ by project, so the type on show tells which project's answer has arrived.
 */
const issueTypesOf: Record<string, string[]> = { PAY: ['Story', 'Bug'], OPS: ['Incident'] }
const onCancel = vi.fn()
const onCreate = vi.fn()

function show(draftJiraTicketDescription = vi.fn(async () => ({ description: 'Drafted' }))) {
  onCancel.mockReset()
  // The reset also drops what an earlier test made it return, so by default a ticket is created at
  // once.
  onCreate.mockReset().mockResolvedValue(undefined)
  const getBrainstormCreateMetadata = async (key: string) =>
    (issueTypesOf[key] ?? []).map(name => ({ id: name, name }))
  // Has to stand before the first drawing, since the dialog asks for the issue types of its
  // default project straight away.
  Object.assign(window, { quartzMill: { getBrainstormCreateMetadata, draftJiraTicketDescription } })
  // Draws the dialog anew with the same draft key, if wanted with another default project.
  const again = (defaultProjectId = 'pay') =>
    draw(
      <NewTaskDialog
        draftKey="new task"
        jiraProjects={jiraProjects}
        defaultProjectId={defaultProjectId}
        onCancel={onCancel}
        onCreate={onCreate}
      />,
    )
  again()
  return { draft: draftJiraTicketDescription, again }
}

const button = (name: string) => page.getByRole('button', { name, exact: true })
const title = page.getByLabelText('Title')
const description = page.getByLabelText('Description')

test('a title becomes a description, is steered by a sentence, and goes to Jira', async () => {
  const { draft } = show()
  await expect.element(button('Steer')).toBeDisabled()
  await title.fill(' Pay twice ')
  await button('Draft').click()
  await expect.element(description).toHaveValue('Drafted')
  expect(draft).toHaveBeenLastCalledWith({ projectId: 'pay', title: 'Pay twice' })

  await button('Steer').click()
  // The instruction is still empty, so Enter sends nothing and the count stays at 1.
  await userEvent.keyboard('{Enter}')
  expect(draft).toHaveBeenCalledTimes(1)
  const refused = heldAnswer<{ description: string }>()
  draft.mockReturnValueOnce(refused.answer)
  await userEvent.keyboard(' narrower {Enter}')
  // The instruction field is disabled during the request and so loses the focus, which must return
  // to it after the failure.
  await expect.poll(() => document.activeElement).toBe(document.body)
  refused.fail(new Error('The model is busy.'))
  await expect.element(page.getByRole('alert')).toHaveTextContent('The model is busy.')
  await expect.element(page.getByLabelText('Instruction')).toHaveFocus()
  draft.mockResolvedValueOnce({ description: 'Steered' })
  // The instruction was kept when the request failed, so Enter alone sends it again.
  await userEvent.keyboard('{Enter}')
  await expect.element(description).toHaveValue('Steered')
  expect(draft).toHaveBeenLastCalledWith({
    projectId: 'pay',
    title: 'Pay twice',
    currentDescription: 'Drafted',
    steeringInstruction: 'narrower',
  })

  // Undo swaps the two texts: "Steered" gives way to "Drafted", and the second press swaps them
  // back.
  await button('Undo').click()
  await expect.element(description).toHaveValue('Drafted')
  await button('Undo').click()
  await expect.element(description).toHaveValue('Steered')

  draft.mockRejectedValueOnce(new Error("Error invoking remote method 'x': Error: No credits left."))
  await button('Rewrite').click()
  await button('Concise').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('No credits left.')
  await expect.element(description).toHaveValue('Steered')

  await button('Create in Jira').click()
  // The title goes out trimmed, and with no type chosen the first one offered, Story, is taken.
  const created = { projectKey: 'PAY', issueTypeId: 'Story', title: 'Pay twice', description: 'Steered' }
  expect(onCreate).toHaveBeenCalledWith(created)
  await expect.element(title).toHaveValue('')
})

test('what comes back for the project before is dropped, and its instruction can be sent again', async () => {
  const late = heldAnswer<{ description: string }>()
  const { draft } = show(vi.fn(() => late.answer))
  await title.fill('Pay twice')
  await description.fill('By card')
  await button('Steer').click()
  await userEvent.keyboard('narrower{Enter}')
  await page.getByLabelText('Project').click()
  await page.getByRole('option', { name: 'OPS' }).click()
  await expect.element(page.getByLabelText('Issue type')).toHaveTextContent('Incident')
  // The request for PAY is no longer awaited, so its text must not replace "By card", which the
  // second call below still sends.
  late.give({ description: 'For PAY' })
  await page.getByLabelText('Instruction').click()
  await userEvent.keyboard('{Enter}')
  // The dropped answer did not clear the instruction, so Enter had something to send.
  await expect.poll(() => draft.mock.calls.length).toBe(2)
  expect(draft).toHaveBeenLastCalledWith({
    projectId: 'ops',
    title: 'Pay twice',
    currentDescription: 'By card',
    steeringInstruction: 'narrower',
  })
})

test('Escape asks before it throws a text away, but never holds up a ticket on its way', async () => {
  const { again } = show()
  // Nothing is written yet, so the dialog closes without a question.
  await userEvent.keyboard('{Escape}')
  expect(onCancel).toHaveBeenCalledTimes(1)
  await title.fill('Pay twice')
  // Escape brings up the question, and Enter must answer it without discarding.
  await userEvent.keyboard('{Escape}{Enter}')
  await expect.element(title).toHaveValue('Pay twice')
  expect(onCancel).toHaveBeenCalledTimes(1)

  await page.getByLabelText('Issue type').click()
  // Bug is not the first type, so finding it again later proves that the choice was kept and not
  // just the default.
  await page.getByRole('option', { name: 'Bug' }).click()
  const answer = heldAnswer<void>()
  // Holds for each later call too, so the second attempt below meets the same failure.
  onCreate.mockReturnValue(answer.answer)
  await button('Create in Jira').click()
  // What is typed now would not reach Jira, so the field takes nothing.
  await title.click()
  await userEvent.keyboard(' a day')
  await userEvent.keyboard('{Escape}')
  // The ticket is on its way, so Escape closes at once and the draft stays.
  expect(onCancel).toHaveBeenCalledTimes(2)
  draw(null)
  // The failure arrives while no dialog is drawn, and must still be there at the next opening.
  answer.fail(new Error('Jira is down.'))
  // The draft has kept PAY from its first change, so the new default of OPS does not move it.
  again('ops')
  await expect.element(page.getByRole('alert')).toHaveTextContent('Jira is down.')
  await expect.element(title).toHaveValue('Pay twice')
  await expect.element(page.getByLabelText('Issue type')).toHaveTextContent('Bug')
  await button('Create in Jira').click()
  expect(onCreate.mock.calls[1]).toEqual(onCreate.mock.calls[0])
  await expect.element(page.getByRole('alert')).toHaveTextContent('Jira is down.')

  await userEvent.keyboard('{Escape}')
  await button('Discard').click()
  await expect.element(title).toHaveValue('')
  expect(onCancel).toHaveBeenCalledTimes(3)
})
