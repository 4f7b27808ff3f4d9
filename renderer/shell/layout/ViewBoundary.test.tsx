/*
 * Checks that the boundary shows the message of a fault thrown while drawing, and draws its
 * children again on request.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { draw } from '../../foundation/testing/draw'
import { ViewBoundary } from './ViewBoundary'

const listTickets = vi.fn()

function View() {
  return <p>{listTickets()}</p>
}

test('a view that failed says why, and can be tried again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Throws at every call, as React may try a failed render again before it turns to the boundary.
  listTickets.mockThrow(new RangeError('Invalid time value'))
  draw(
    <ViewBoundary>
      <View />
    </ViewBoundary>,
  )
  await expect.element(page.getByText('Invalid time value')).toBeVisible()
  // Must come before the click, which draws View again.
  listTickets.mockReturnValue('All tickets')
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByText('All tickets')).toBeVisible()
})
