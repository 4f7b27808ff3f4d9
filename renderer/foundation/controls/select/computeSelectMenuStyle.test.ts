/*
 * Checks the menu's place against a trigger whose left edge varies, in a window of fixed size.
 */
import { expect, test } from 'vitest'
import { computeSelectMenuStyle } from './computeSelectMenuStyle'

const VIEW = { width: 1000, height: 700 }

// Above: 700 - 300 + 4 = 404 from the bottom. Near the right edge: 1000 - 8 - 300 = 692. Wider
// than the window, that sum is negative, so the left margin of 8 wins.
test.each([
  { name: 'below', left: 100, minWidth: 50, expected: { left: '100px', width: '200px', top: '334px' } },
  { name: 'above', placement: 'top', left: 100, expected: { width: '200px', bottom: '404px' } },
  { name: 'near the right edge', left: 790, minWidth: 300, expected: { left: '692px', width: '300px' } },
  { name: 'wider than the window', left: 100, minWidth: 1200, expected: { left: '8px', width: '1200px' } },
] as const)('$name', ({ left, expected, ...place }) => {
  const trigger = { left, top: 300, bottom: 330, width: 200 }
  expect(computeSelectMenuStyle(trigger, VIEW, { placement: 'bottom', minWidth: 0, ...place })).toMatchObject(
    expected,
  )
})
