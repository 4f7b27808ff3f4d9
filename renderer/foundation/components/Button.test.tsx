/*
 * Checks in a real browser that a button turning busy holds its focus and that neither it nor its
 * form reacts to Enter.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { draw } from '../testing/draw'
import { Button } from './Button'

test('a busy button keeps the keyboard, and takes no press', async () => {
  const heard = vi.fn()
  const show = (busy: boolean) =>
    draw(
      <form onSubmit={heard}>
        <input aria-label="Name" />
        <Button type="submit" busy={busy} disabled={busy} onClick={heard}>
          Save
        </Button>
      </form>,
    )
  show(false)
  const save = page.getByRole('button', { name: 'Save' })
  save.element().focus()
  show(true)
  await expect.element(save).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  // Enter in a field submits by clicking the form's submit button, so that way must be blocked
  // too.
  page.getByLabelText('Name').element().focus()
  await userEvent.keyboard('{Enter}')
  expect(heard).not.toHaveBeenCalled()
})
