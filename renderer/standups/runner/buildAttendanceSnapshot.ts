import type { AttendanceEntry } from '../../../shared/standups/standupRuns'

/** Members who are unknown by now are skipped, but keep their place in the order. */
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
