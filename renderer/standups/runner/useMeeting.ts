import { useEffect, useRef, useState } from 'react'
import type { TeamActivityResult } from '../../../shared/insights/teamActivity'
import type { Team } from '../../../shared/teams/teams'
import { tellUnsaved } from '../../foundation/unsaved'
import { useSteadyCallback } from '../../foundation/useSteadyCallback'
import { endingNotes, endingTranscripts } from '../endingRuns'
import type { TranscriptionConfig } from '../standupTranscription'
import { goBack, goForward, goOn, type MeetingStep, OPENING } from './meetingSteps'
import { playAsset } from './playAsset'
import type { MeetingTurn } from './transcriptSegments'
import { useActivityWindow } from './useActivityWindow'
import type { SpokenClips } from './useMeetingMedia'
import { useMeetingTranscript } from './useMeetingTranscript'
import { useSpokenCues } from './useSpokenCues'
import { useStandupRun } from './useStandupRun'

export interface MeetingInputs {
  initialActivity: TeamActivityResult
  /** The members who are present, in speaking order. */
  participantIds: readonly string[]
  /** Settles with the id of the meeting's stored run. */
  run: Promise<string>
  /** Undefined while it loads. */
  clips?: SpokenClips
  /**
   * Called when the transcript is complete, with what it lacks, if anything. Also called before that, without anything,
   * if somebody leaves the meeting while its transcript is being written.
   */
  onEnd: (loss?: string) => void
}

const PARKING_LOT: MeetingTurn = { key: 'parking_lot', kind: 'parking_lot', displayName: 'Parking lot' }

/** Leads through a meeting: knows whose turn it is, plays what is spoken, and has the turns transcribed. */
export function useMeeting({ initialActivity, participantIds, run, clips, onEnd }: MeetingInputs) {
  const { activity, ...activityWindow } = useActivityWindow(initialActivity)
  const [step, setStep] = useState(OPENING)
  /**
   * The last step whose clips have ended. The turn that it introduces is transcribed from then on, since the
   * participant may begin to speak before their activity is shown.
   */
  const [saidStep, setSaidStep] = useState<MeetingStep>()
  const { runId, hasFailed } = useStandupRun(run)
  const members = new Map(activity.members.map(entry => [entry.member.id, entry]))
  const participants = participantIds.flatMap(id => members.get(id) ?? [])
  const current = participants[step.position]

  // The team's settings may be changed during the meeting. Those from its beginning hold.
  const { team } = initialActivity
  const config = configOf(team)
  const transcript = useMeetingTranscript({
    workspaceId: team.quartzmillWorkspaceId,
    // Without a stored run, a transcript couldn't be saved, so nothing is recorded.
    config: hasFailed ? undefined : config,
    runId,
    turn: turnAt(saidStep === step ? goOn(step) : step, current?.member),
  })
  // Somebody may have moved on since the clips were played. The meeting then stays where they went.
  const introduce = () => setStep(now => (now === step ? goOn(now) : now))
  const isSpoken = useSpokenCues(step, current?.member.id, clips, {
    onSaid() {
      transcript.passOverClip()
      setSaidStep(step)
    },
    onOver: introduce,
  })

  const ended = useRef<Promise<void>>(undefined)
  // If the meeting leaves the screen without being ended, its last turn is still to be saved.
  const saved = useSteadyCallback(() => ended.current ?? transcript.finish())
  useEffect(() => {
    const key = `standup ${Date.now()}`
    tellUnsaved(key, { name: 'a standup' })
    return () => void saved().finally(() => tellUnsaved(key))
  }, [saved])

  function finish(lastWords?: string): void {
    setStep({ ...step, phase: 'finished' })
    const written = transcript.finish()
    void playAsset(lastWords)
    ended.current = complete(written)
  }

  async function complete(written: Promise<string | undefined>): Promise<void> {
    const id = await run.catch(() => undefined)
    if (id === undefined) return onEnd(await written)
    const completed = written.then(() => window.quartzMill.completeStandupRun({ id }).catch(() => {}))
    const notes = written.then(() => config && window.quartzMill.synthesizeStandupNotes(id)).catch(() => {})
    endingTranscripts.keep(id, written)
    endingNotes.keep(id, notes)
    onEnd(await written)
    await completed
  }

  return {
    step,
    participants,
    current,
    activity,
    activityWindow,
    transcript,
    config,
    isRunLost: hasFailed === true,
    /** Whether clips are played at this step. Undefined while the clips load. */
    isSpoken,
    introduce,
    goForward: () => setStep(now => goForward(now, participants.length)),
    goBack: () => setStep(goBack),
    /** Ends the meeting with a spoken last word. */
    wrapUp: () => finish(clips?.cues.get('standup_complete')),
    endNow: () => finish(),
    /** Closes the meeting while its transcript is still being written. */
    leave: () => onEnd(),
  }
}

function configOf({
  transcriptionEnabled,
  transcriptionProvider: provider,
  transcriptionModel: model,
}: Team): TranscriptionConfig | undefined {
  return transcriptionEnabled && provider ? { provider, model: model || undefined } : undefined
}

function turnAt(
  { phase }: MeetingStep,
  member: { id: string; displayName: string } | undefined,
): MeetingTurn | undefined {
  if (phase === 'parking_lot') return PARKING_LOT
  if (phase !== 'participant' || !member) return undefined
  const { id, displayName } = member
  return { key: `participant:${id}`, kind: 'participant', memberId: id, displayName }
}
