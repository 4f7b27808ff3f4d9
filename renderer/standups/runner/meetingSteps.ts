export type StandupPhase = 'opening' | 'intro' | 'participant' | 'parking_lot' | 'finished'

/** Where a meeting is. The position is that of the participant whose turn it is, or was last. */
export interface MeetingStep {
  phase: StandupPhase
  position: number
}

export const OPENING: MeetingStep = { phase: 'opening', position: 0 }

/** What a screen reader says at this step. It is silent during the opening, for which the meeting plays a clip. */
export function tellStep({ phase, position }: MeetingStep, name: string | undefined, count: number): string {
  if (phase === 'finished') return 'Finishing the transcript…'
  if (phase === 'parking_lot') return 'Parking lot'
  if (phase === 'opening' || !name) return ''
  return phase === 'intro' ? `Up next: ${name}, ${position + 1} of ${count}` : name
}

/** Goes to the next participant's introduction, and after the last participant to the parking lot. */
export function goForward(step: MeetingStep, participantCount: number): MeetingStep {
  const { phase, position } = step
  if (phase !== 'intro' && phase !== 'participant') return step
  if (position + 1 < participantCount) return { phase: 'intro', position: position + 1 }
  return { phase: 'parking_lot', position }
}

/** Goes to the introduction of the participant before, and from the parking lot to the last participant's turn. */
export function goBack(step: MeetingStep): MeetingStep {
  const { phase, position } = step
  if (phase === 'parking_lot') return { phase: 'participant', position }
  if ((phase !== 'intro' && phase !== 'participant') || position === 0) return step
  return { phase: 'intro', position: position - 1 }
}

/** The step that follows by itself once the words of the opening or of an introduction are spoken. */
export function goOn(step: MeetingStep): MeetingStep {
  if (step.phase === 'opening') return { ...step, phase: 'intro' }
  return step.phase === 'intro' ? { ...step, phase: 'participant' } : step
}
