/*
 * Shows the notes of one run and lets the reader copy them or have them written. useRunNotes
 * supplies the state, the text and a failure, and passes generate to the button. Banner, busy line
 * and notes are drawn independently of each other, so older notes stay readable while new ones are
 * generated or after that has failed. A citation in the notes closes the dialog before it opens
 * its target.
 */
import './standupHistory.css'
import { Sparkles } from 'lucide-react'
import type { StandupRun } from '../../../shared/standups/standupRuns'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { CopyButton } from '../../foundation/components/CopyButton'
import { Dialog } from '../../foundation/components/Dialog'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Spinner } from '../../foundation/components/Spinner'
import { AgentCitationsContext } from '../../foundation/text/AgentCitationsContext'
import { AgentMarkdown } from '../../foundation/text/AgentMarkdown'
import { formatRunDate } from './formatRunDate'
import { useClosingCitations } from './useClosingCitations'
import { useRunNotes } from './useRunNotes'

/**
 * The states "idle" and "empty" have no text here, so it is looked up only behind the condition
 * that rules them out. A new waiting state needs an entry here and a place in that condition.
 */
const BUSY = {
  loading: 'Loading…',
  transcribing: 'The transcript is still being written. The notes follow.',
  generating: 'Generating notes…',
}

interface StandupNotesDialogProps {
  run: StandupRun
  onClose: () => void
}

export function StandupNotesDialog({ run, onClose }: StandupNotesDialogProps) {
  // If loading fails, the state is "idle" without notes: the banner appears, but not "No notes
  // yet", since it isn't known whether there are some.
  const { state, notes, failure, isSilent, generate } = useRunNotes(run.id)
  const citations = useClosingCitations(onClose)
  // "loading" is left out, so the button isn't busy while stored notes are read. If notes are
  // asked for then, useRunNotes keeps showing "generating" and only adds the stored text.
  const isComing = state === 'transcribing' || state === 'generating'
  return (
    <Dialog
      label="Standup notes"
      title={formatRunDate(run.runDate, { year: 'numeric' })}
      className="standup-record"
      closeLabel="Close notes"
      onClose={onClose}
    >
      {failure && <Banner tone="bad">{failure}</Banner>}
      <div className="qm-dialog__body qm-scroll">
        {(isComing || state === 'loading') && (
          <p className="standup-record__busy" role="status">
            <Spinner />
            {BUSY[state]}
          </p>
        )}
        {state === 'empty' && (
          <EmptyState title="No notes yet">
            {isSilent
              ? 'Nothing that was said in this standup was transcribed, so there is nothing to write notes from.'
              : "Generate notes from this run's transcribed updates and discussion."}
          </EmptyState>
        )}
        {notes && (
          <AgentCitationsContext value={citations}>
            <AgentMarkdown content={notes} />
          </AgentCitationsContext>
        )}
      </div>
      <footer className="qm-dialog__foot">
        <CopyButton labelled small={false} text={notes ?? ''} label="Copy" disabled={!notes} />
        <Button look={notes ? undefined : 'primary'} icon={Sparkles} busy={isComing} onClick={generate}>
          {notes ? 'Regenerate' : 'Generate'}
        </Button>
      </footer>
    </Dialog>
  )
}
