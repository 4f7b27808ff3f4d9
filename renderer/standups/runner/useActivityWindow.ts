import { useState } from 'react'
import type { TeamActivityResult } from '../../../shared/insights/teamActivity'

/** The team's activity, read anew when another stretch of time is chosen. A failure leaves what is shown, and its hours. */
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
