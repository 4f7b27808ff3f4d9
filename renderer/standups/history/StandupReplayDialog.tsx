/*
 * Lists what was said in a run in spoken order and plays the recordings that exist. The run's
 * transcript may still be in the making: endingTranscripts tells whether it is, and isWritten then
 * decides between the busy line and the message that nothing was recorded. The segments go from
 * listAsSpoken to the list, and those with audio also go to playAll. useReplay holds which segment
 * is playing, and the list and the bar at the top both draw their buttons from that.
 */
import './standupHistory.css'
import { Play, Square } from 'lucide-react'
import type { StandupRun } from '../../../shared/standups/standupRuns'
import type { StandupTranscript } from '../../../shared/standups/transcripts'
import { Avatar } from '../../foundation/components/Avatar'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { Dialog } from '../../foundation/components/Dialog'
import { EmptyState } from '../../foundation/components/EmptyState'
import { IconButton } from '../../foundation/components/IconButton'
import { Spinner } from '../../foundation/components/Spinner'
import { AgentCitationsContext } from '../../foundation/text/AgentCitationsContext'
import { AgentMarkdown } from '../../foundation/text/AgentMarkdown'
import { useNewestReply } from '../../foundation/useNewestReply'
import { useReplyOrFailure } from '../../foundation/useReplyOrFailure'
import { endingTranscripts } from '../endingRuns'
import { useClosingCitations } from './useClosingCitations'
import { useReplay } from './useReplay'

interface StandupReplayDialogProps {
  run: StandupRun
  /** The members' pictures, by member id. */
  avatars: ReadonlyMap<string, string>
  onClose: () => void
}

export function StandupReplayDialog({ run, avatars, onClose }: StandupReplayDialogProps) {
  const ending = endingTranscripts.find(run.id)
  // Without a pending transcript, the fallback is true and the run counts as written from the
  // start. With one, the fallback is false until the promise has given its true.
  const isWritten = useNewestReply(ending, transcript => transcript.then(() => true)) ?? !ending
  // The key holds isWritten so that it changes when the transcript is finished, for a run "r1"
  // from "r1 false" to "r1 true". The list is then asked for again. Otherwise it would stay as it
  // was while the last segments were still being written.
  const { reply: segments, failure } = useReplyOrFailure(
    `${run.id} ${isWritten}`,
    () => listAsSpoken(run.id),
    'Unable to load the transcript.',
  )
  // The hook aborts its sequence when it unmounts, so closing the dialog needs no stop of its own.
  const { playingId, isPlayingAll, play, playAll, stop } = useReplay()
  const citations = useClosingCitations(onClose)
  // Empty until the segments are there. The filter keeps the spoken order, which is thus the order
  // of "Play all". With five segments of which three have a path, the bar says "3 of 5 segments
  // have audio".
  const recorded = segments?.filter(({ audioFilePath }) => audioFilePath) ?? []
  const startedAt = new Date(run.startedAt).toLocaleString(undefined, {
    weekday: 'short',
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  })
  return (
    <Dialog
      label="Replay"
      title="What happened"
      note={startedAt}
      className="standup-record"
      onClose={onClose}
    >
      {segments && segments.length > 0 && (
        <div className="standup-replay__bar">
          {recorded.length > 0 && (
            <Button
              small
              icon={isPlayingAll ? Square : Play}
              onClick={() => (isPlayingAll ? stop() : playAll(recorded))}
            >
              {isPlayingAll ? 'Stop' : 'Play all'}
            </Button>
          )}
          <span className="muted">
            {recorded.length > 0
              ? `${recorded.length} of ${segments.length} segments have audio`
              : 'No audio was captured — showing the transcript text.'}
          </span>
        </div>
      )}
      {failure && <Banner tone="bad">{failure}</Banner>}
      <div className="qm-dialog__body qm-scroll standup-replay">
        {!segments && !failure && <EmptyState>Loading the transcript…</EmptyState>}
        {!isWritten && (
          <p className="standup-record__busy" role="status">
            <Spinner />
            The transcript is still being written.
          </p>
        )}
        {isWritten && segments?.length === 0 && (
          <EmptyState>
            No transcript was recorded for this standup. (Transcription may have been off.)
          </EmptyState>
        )}
        {segments?.map(segment => {
          // A segment may belong to no member, but the map of pictures is asked for a string,
          // hence the default. Without a display name, the heading falls back to "Parking lot" or
          // "Standup". With one, a parking lot segment is marked by a chip instead.
          const { id, kind, participantMemberId = '', displayName, text, audioFilePath } = segment
          // This holds during "Play all" too. The button of the current segment then stops the
          // whole sequence, while the button of another segment replaces the sequence with that
          // single one.
          const isPlaying = id === playingId
          // aria-current is undefined rather than false, because React would write out "false" as
          // the attribute's value instead of leaving it off.
          return (
            <article key={id} className="standup-replay__segment" aria-current={isPlaying || undefined}>
              <header>
                {displayName && <Avatar name={displayName} url={avatars.get(participantMemberId)} />}
                <strong className="cut">
                  {displayName || (kind === 'parking_lot' ? 'Parking lot' : 'Standup')}
                </strong>
                {displayName && kind === 'parking_lot' && <span className="qm-chip">parking lot</span>}
                {audioFilePath && (
                  <IconButton
                    small
                    className="push"
                    icon={isPlaying ? Square : Play}
                    label={isPlaying ? 'Stop' : 'Play this segment'}
                    aria-pressed={isPlaying}
                    onClick={() => (isPlaying ? stop() : play([segment]))}
                  />
                )}
              </header>
              {kind === 'summary' ? (
                <AgentCitationsContext value={citations}>
                  <AgentMarkdown content={text} />
                </AgentCitationsContext>
              ) : (
                <p>{text}</p>
              )}
            </article>
          )
        })}
      </div>
    </Dialog>
  )
}

/** Sorts the segments by when they were spoken. Notes weren't spoken, so they stand where they were written. */
async function listAsSpoken(runId: string): Promise<StandupTranscript[]> {
  const segments = await window.quartzMill.listTranscriptsForRun(runId)
  // A segment without a start time is placed by its creation time. A summary created at 10:06
  // comes after a segment that was spoken at 10:05, and before one spoken at 10:07.
  const began = ({ startedAt, createdAt }: StandupTranscript) => startedAt ?? createdAt
  return segments.toSorted((a, b) => (began(a) < began(b) ? -1 : 1))
}
