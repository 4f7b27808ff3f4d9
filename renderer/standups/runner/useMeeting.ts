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
  /** Whoever is here, in speaking order. */
  participantIds: readonly string[]
  /** The record being made of the meeting; its id. */
  run: Promise<string>
  /** Undefined while it loads. */
  clips?: SpokenClips
  /**
   * Called when all is written down, with what the transcript lacks, if anything; before that as well when nobody
   * wants to wait for it.
   */
  onEnd: (loss?: string) => void
}

const OPEN_FLOOR: MeetingTurn = { key: 'parking_lot', kind: 'parking_lot', displayName: 'Parking lot' }

/** Who speaks, what is heard and written down meanwhile, and how the meeting goes on. */
export function useMeeting({ initialActivity, participantIds, run, clips, onEnd }: MeetingInputs) {
  const { activity, ...activityWindow } = useActivityWindow(initialActivity)
  const [step, setStep] = useState(OPENING)
  /** The last step whose words were heard to their end. Whoever was called may answer before their stage is shown. */
  const [saidStep, setSaidStep] = useState<MeetingStep>()
  const { runId, hasFailed } = useStandupRun(run)
  const members = new Map(activity.members.map(entry => [entry.member.id, entry]))
  const participants = participantIds.flatMap(id => members.get(id) ?? [])
  const current = participants[step.position]

  // As chosen when the meeting began.
  const { team } = initialActivity
  const config = configOf(team)
  const transcript = useMeetingTranscript(
    team.quartzmillWorkspaceId,
    // Where nothing can be kept, nobody is listened to.
    hasFailed ? undefined : config,
    runId,
    turnAt(saidStep === step ? goOn(step) : step, current?.member),
  )
  // Only from the step whose words were spoken: somebody may have moved on meanwhile.
  const introduce = () => setStep(now => (now === step ? goOn(now) : now))
  const isSpoken = useSpokenCues(step, current?.member.id, clips, {
    onSaid() {
      transcript.passOverClip()
      setSaidStep(step)
    },
    onOver: introduce,
  })

  const ended = useRef<Promise<void>>(undefined)
  // Also when nobody has ended it, its last turn is still being saved once it has left the screen.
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
    /** Whether this step is heard as well; undefined while the clips load. */
    isSpoken,
    introduce,
    goForward: () => setStep(now => goForward(now, participants.length)),
    goBack: () => setStep(goBack),
    /** From the open floor, with a last word. */
    wrapUp: () => finish(clips?.cues.get('standup_complete')),
    endNow: () => finish(),
    /** While the end goes on by itself. */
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
  if (phase === 'parking_lot') return OPEN_FLOOR
  if (phase !== 'participant' || !member) return undefined
  const { id, displayName } = member
  return { key: `participant:${id}`, kind: 'participant', memberId: id, displayName }
}
