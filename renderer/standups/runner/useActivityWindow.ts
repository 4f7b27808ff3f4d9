import { useState } from 'react'
import type { TeamActivityResult } from '../../../shared/insights/teamActivity'

/** The team's activity of the last hours, as many as are chosen. If it can't be read for others, it stays as it is. */
export function useActivityWindow(initial: TeamActivityResult) {
  const [activity, setActivity] = useState(initial)
  const [hours, setHours] = useState(initial.team.activityWindowHours)
  const [isReloading, setIsReloading] = useState(false)

  async function changeActivityWindow(chosen: number): Promise<void> {
    setHours(chosen)
    setIsReloading(true)
    await window.quartzMill.getTeamActivity(initial.team.id, chosen).then(setActivity, () => setHours(hours))
    setIsReloading(false)
  }
  return { activity, hours, isReloading, changeActivityWindow }
}
