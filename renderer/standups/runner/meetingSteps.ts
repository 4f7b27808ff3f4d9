export type StandupPhase = 'opening' | 'intro' | 'participant' | 'parking_lot' | 'finished'

/** Where a meeting is. The position says whose turn it is, or was last. */
export interface MeetingStep {
  phase: StandupPhase
  position: number
}

export const OPENING: MeetingStep = { phase: 'opening', position: 0 }

/** For those who hear the screen. The opening speaks for itself. */
export function tellStep({ phase, position }: MeetingStep, name: string | undefined, count: number): string {
  if (phase === 'finished') return 'Finishing the transcript…'
  if (phase === 'parking_lot') return 'Parking lot'
  if (phase === 'opening' || !name) return ''
  return phase === 'intro' ? `Up next: ${name}, ${position + 1} of ${count}` : name
}

/** Whoever is come to is introduced, and after the last one the floor is open. */
export function goForward(step: MeetingStep, participantCount: number): MeetingStep {
  const { phase, position } = step
  if (phase !== 'intro' && phase !== 'participant') return step
  if (position + 1 < participantCount) return { phase: 'intro', position: position + 1 }
  return { phase: 'parking_lot', position }
}

/** Back to someone's introduction; from the open floor to the last one's stage at once. */
export function goBack(step: MeetingStep): MeetingStep {
  const { phase, position } = step
  if (phase === 'parking_lot') return { phase: 'participant', position }
  if ((phase !== 'intro' && phase !== 'participant') || position === 0) return step
  return { phase: 'intro', position: position - 1 }
}

/** What follows by itself once the words of a step are spoken. */
export function goOn(step: MeetingStep): MeetingStep {
  if (step.phase === 'opening') return { ...step, phase: 'intro' }
  return step.phase === 'intro' ? { ...step, phase: 'participant' } : step
}
