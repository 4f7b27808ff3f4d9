/*
 * Draws the bar that steers a running meeting: the time window, the place in the round, the
 * microphone and the buttons for moving on. It holds no state of its own, so what it shows follows
 * from the props and each action goes to a callback. The phase decides whether the main button
 * moves forward or finishes.
 */
import { ArrowLeft, ArrowRight, LogOut, Mic, MicOff } from 'lucide-react'
import { Button } from '../../foundation/components/Button'
import { IconButton } from '../../foundation/components/IconButton'
import { Spinner } from '../../foundation/components/Spinner'
import { Select } from '../../foundation/controls/select/Select'
import type { MeetingStep } from './meetingSteps'

/**
 * The keys are hours, which `Object.entries` turns into strings: 120 becomes the value "120" with
 * the label 5d. `onChangeWindow` gets the chosen one back as a number.
 */
const WINDOWS = Object.entries({ 24: '24h', 48: '48h', 72: '72h', 120: '5d', 168: '7d', 336: '14d' }).map(
  ([value, label]) => ({ value, label }),
)

interface StandupControlsProps {
  /**
   * `position` counts from 0. With 5 participants, position 3 shows 4 / 5 and offers Next, while
   * position 4 shows 5 / 5 and offers Parking lot.
   */
  step: MeetingStep
  participantCount: number
  windowHours: number
  isReloading: boolean
  /** Absent without transcription. */
  microphone?: { isOn: boolean; onToggle: () => void }
  onChangeWindow: (hours: number) => void
  onBack: () => void
  onForward: () => void
  /**
   * Offered only on the open floor, whereas `onEnd` can be reached in every phase.
   */
  onFinish: () => void
  onEnd: () => void
}

export function StandupControls({
  step: { phase, position },
  participantCount,
  windowHours,
  isReloading,
  microphone,
  onChangeWindow,
  onBack,
  onForward,
  onFinish,
  onEnd,
}: StandupControlsProps) {
  // On the open floor Back works even at position 0, where it is disabled during the round.
  const isOpenFloor = phase === 'parking_lot'
  return (
    <div className="standup-controls">
      {isReloading && <Spinner />}
      <Select
        variant="inline"
        ariaLabel="Window"
        placeholder={`${windowHours}h`}
        value={String(windowHours)}
        options={WINDOWS}
        disabled={isReloading}
        onChange={value => onChangeWindow(Number(value))}
      />
      <span className="number muted">
        {position + 1} / {participantCount}
      </span>
      {microphone && (
        <IconButton
          icon={microphone.isOn ? Mic : MicOff}
          label={microphone.isOn ? 'Mute microphone' : 'Unmute microphone'}
          onClick={microphone.onToggle}
        />
      )}
      <Button icon={ArrowLeft} disabled={!isOpenFloor && position === 0} onClick={onBack}>
        Back
      </Button>
      {isOpenFloor ? (
        // The key makes this another button than "Parking lot": clicked twice, that one must not end the meeting.
        <Button key="end" look="primary" onClick={onFinish}>
          End
        </Button>
      ) : (
        <Button key="forward" look="primary" onClick={onForward}>
          {position + 1 < participantCount ? 'Next' : 'Parking lot'}
          <ArrowRight />
        </Button>
      )}
      <IconButton icon={LogOut} label="End standup" onClick={onEnd} />
    </div>
  )
}
