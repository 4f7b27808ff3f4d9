import type { AttendanceEntry } from '../../../shared/standups/standupRuns'

/**
 * The attendance as it is stored with the run. Ids without a member are left out, which doesn't change the numbers of
 * the others.
 */
export function buildAttendanceSnapshot(
  orderedIds: string[],
  presentIds: ReadonlySet<string>,
  membersById: ReadonlyMap<string, { displayName: string }>,
): AttendanceEntry[] {
  return orderedIds.flatMap((memberId, sortOrder) => {
    const member = membersById.get(memberId)
    if (!member) return []
    return { memberId, displayName: member.displayName, present: presentIds.has(memberId), sortOrder }
  })
}
