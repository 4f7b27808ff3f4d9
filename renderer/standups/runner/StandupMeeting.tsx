/*
 * Draws a running meeting as a modal dialog in a portal on the document body. useMeeting holds the
 * state, and its step, made of a phase and a position, decides which parts of the frame appear,
 * while StandupScene fills the middle. Buttons and keys call the same goForward and goBack, so
 * both take the same path to a new step, which then comes back down as props. Finishing calls
 * wrapUp directly, whereas ending asks for a confirmation first.
 */
import './standupStage.css'
import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react'
import { createPortal } from 'react-dom'
import type { TeamBrief } from '../../../shared/insights/teamActivity'
import { Banner } from '../../foundation/components/Banner'
import { useConfirm } from '../../foundation/components/useConfirm'
import { useFocusTrap } from '../../foundation/layers/useFocusTrap'
import { useFocusWhileOpen } from '../../foundation/layers/useFocusWhileOpen'
import { useStandupStageEnter } from '../../foundation/motion/useStandupStageEnter'
import { AgentCitationsContext } from '../../foundation/text/AgentCitationsContext'
import { tellStep } from './meetingSteps'
import { StandupControls } from './StandupControls'
import type { OpenCommit } from './StandupDetailDialog'
import { StandupScene } from './StandupScene'
import { StandupTranscriptPanel } from './StandupTranscriptPanel'
import { type MeetingInputs, useMeeting } from './useMeeting'
import { useMeetingKeys } from './useMeetingKeys'

interface StandupMeetingProps extends MeetingInputs {
  brief?: TeamBrief
  avatarUrls?: ReadonlyMap<string, string>
  renderCommit: (open: OpenCommit) => ReactNode
  onPresentationActiveChange?: (active: boolean) => void
}

/** Tickets and commits that a text cites can't be opened here: they would open behind the stage. */
const NO_CITATIONS = {}

/** A standup under way. It covers the whole window. */
export function StandupMeeting({
  brief,
  avatarUrls,
  renderCommit,
  onPresentationActiveChange,
  ...inputs
}: StandupMeetingProps) {
  const meeting = useMeeting(inputs)
  const { step, participants, current, transcript, config, activityWindow } = meeting
  const { phase, position } = step
  const { confirm, confirmation } = useConfirm()
  const stage = useRef<HTMLElement>(null)
  // This has a tabIndex of -1, so that code can focus it although Tab skips it. With the focus
  // here, the browser's own scrolling keys move the scene.
  const scroller = useRef<HTMLDivElement>(null)
  const scene = useRef<HTMLDivElement>(null)
  // This is the React key of the step's element, so a new phase or position mounts the scene
  // afresh and drops its local state. Going from "intro 1" to "participant 1" counts as a change
  // although the person stays the same.
  const sceneKey = `${phase} ${position}`
  // Without a spoken text, these phases end after half a second, which would cut an entrance off.
  const isBrief = (phase === 'opening' || phase === 'intro') && !meeting.isSpoken
  useFocusWhileOpen(stage)
  useFocusTrap(stage)
  // A brief step passes undefined in place of its key, and StandupScene likewise holds its own
  // entrances still for unspoken text.
  useStandupStageEnter(scene, isBrief ? undefined : sceneKey)
  useMeetingKeys(stage, scroller, sceneKey, { onForward: meeting.goForward, onBack: meeting.goBack })

  // The effect event reads the newest callback without being a dependency, so a parent that passes
  // a new function on each render doesn't cause a false report of an end and a new start.
  const report = useEffectEvent((active: boolean) => onPresentationActiveChange?.(active))
  useEffect(() => {
    report(true)
    return () => report(false)
  }, [])

  // Both the controls and the empty scene end the meeting through this, so neither can skip the
  // question. A refusal leaves the step untouched.
  const confirmEnd = async () => {
    if (await confirm('End standup', 'End standup now?', 'End standup', 'primary')) meeting.endNow()
  }
  // The parking lot belongs to nobody, so it needs no current participant. A turn without one
  // hides the controls, and the empty scene offers its own button to end.
  const isUnderWay = phase === 'parking_lot' || (current && (phase === 'intro' || phase === 'participant'))
  return createPortal(
    <AgentCitationsContext value={NO_CITATIONS}>
      <section
        ref={stage}
        className="standup-stage"
        data-phase={phase}
        role="dialog"
        aria-modal="true"
        aria-label="Standup"
        tabIndex={-1}
      >
        <p className="unseen" role="status">
          {tellStep(step, current?.member.displayName, participants.length)}
        </p>
        {isUnderWay && (
          <StandupControls
            step={step}
            participantCount={participants.length}
            windowHours={activityWindow.hours}
            isReloading={activityWindow.isReloading}
            microphone={config && { isOn: transcript.isMicOn, onToggle: transcript.toggleMic }}
            onChangeWindow={activityWindow.changeActivityWindow}
            onBack={meeting.goBack}
            onForward={meeting.goForward}
            onFinish={meeting.wrapUp}
            onEnd={confirmEnd}
          />
        )}
        {meeting.isRunLost && phase !== 'opening' && (
          <Banner tone="bad">
            Attendance could not be saved for this run — the standup will not appear in history.
          </Banner>
        )}
        <div ref={scroller} className="standup-stage__scene qm-scroll" tabIndex={-1}>
          <div key={sceneKey} ref={scene} className="standup-stage__step">
            <StandupScene
              meeting={meeting}
              brief={brief}
              avatarUrls={avatarUrls}
              renderCommit={renderCommit}
              onEnd={confirmEnd}
            />
          </div>
        </div>
        {config && phase !== 'opening' && (
          <StandupTranscriptPanel
            segments={transcript.segments}
            activeKey={transcript.activeKey}
            state={transcript.state}
            isMicOn={transcript.isMicOn}
            notice={transcript.notice}
            provider={config.provider}
          />
        )}
      </section>
      {confirmation}
    </AgentCitationsContext>,
    document.body,
  )
}
