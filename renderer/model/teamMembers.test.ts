/*
 * Checks how users are matched to team members, and how an attendance snapshot numbers them.
 */
import { expect, test } from 'vitest'
import { buildAttendanceSnapshot } from '../standups/runner/buildAttendanceSnapshot'
import { buildMemberMatcher } from './teamMembers'

test('a user is matched by id first, and by name only when the name is one member’s', () => {
  const ada = { jiraUserId: 'u1', displayName: 'Ada  Byron' }
  const grace = { jiraUserId: 'u2', displayName: 'Grace Hopper' }
  // Both Sam Lees have the same name once case and spacing are evened out, so that name leads to
  // neither.
  const match = buildMemberMatcher([ada, grace, { displayName: 'Sam Lee' }, { displayName: ' sam  LEE' }])
  // The id decides, although the name is Grace's.
  expect(match({ id: 'u1', displayName: 'Grace Hopper' })).toBe(ada)
  expect(match({ id: 'x', displayName: 'grace hopper ' })).toBe(grace)
  expect(match({ id: 'x', displayName: 'Sam Lee' })).toBeUndefined()
})

// "x" uses up place 1, so "b" keeps 2 rather than moving up.
test('an unknown member leaves a gap in the attendance order', () => {
  const members = new Map(['a', 'b'].map(id => [id, { displayName: id }]))
  expect(buildAttendanceSnapshot(['a', 'x', 'b'], new Set(['b']), members)).toEqual([
    { memberId: 'a', displayName: 'a', present: false, sortOrder: 0 },
    { memberId: 'b', displayName: 'b', present: true, sortOrder: 2 },
  ])
})
