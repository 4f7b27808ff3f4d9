/*
 * Lets the user tick the contributors that a report is to cover, then hands over a contribution
 * report cut down to them. The ticks belong to the parent: each change goes out through `onChoose`
 * and comes back as `chosen`. Nothing is generated here, and closing after Generate is left to the
 * parent as well.
 */
import { Avatar } from '../../../foundation/components/Avatar'
import { Button } from '../../../foundation/components/Button'
import { Dialog } from '../../../foundation/components/Dialog'
import { type SprintContributionReport, UNATTRIBUTED } from '../model/contributionReport'
import { reportWithSelectedContributors } from '../model/filterContributions'

interface GenerateReportDialogProps {
  contributions: SprintContributionReport
  /** The ids of the contributors that the report is to be about. */
  chosen: readonly string[]
  /**
   * Gets the complete new list, not just the change. A newly ticked id goes to the end: from a, b,
   * unticking a gives b, and ticking it again gives b, a. Don't rely on the order being that of
   * the report.
   */
  onChoose: (contributorIds: string[]) => void
  /**
   * Cancelling doesn't undo the ticks, since each one has already reached the parent.
   */
  onClose: () => void
  /**
   * Can't be called with nobody chosen, because the button is disabled while `chosen` is empty.
   */
  onGenerate: (contributions: SprintContributionReport) => void
}

export function GenerateReportDialog({
  contributions,
  chosen,
  onChoose,
  onClose,
  onGenerate,
}: GenerateReportDialogProps) {
  const { contributors } = contributions
  return (
    <Dialog label="AI Report" title="Choose contributors" onClose={onClose}>
      <div className="qm-dialog__body qm-scroll">
        <p className="muted">
          Only selected contributors will be included in the generated executive report.
        </p>
        <div className="report-people__tools">
          <Button small onClick={() => onChoose(contributors.map(({ id }) => id))}>
            Select all
          </Button>
          <Button small onClick={() => onChoose([])}>
            Clear
          </Button>
        </div>
        <div className="report-people">
          {contributors.map(({ id, displayName, handle, avatarUrl, tickets }) => (
            <label key={id} className="qm-menu-row">
              <input
                type="checkbox"
                className="qm-check"
                checked={chosen.includes(id)}
                onChange={({ target }) =>
                  onChoose(target.checked ? [...chosen, id] : chosen.filter(other => other !== id))
                }
              />
              <Avatar name={id === UNATTRIBUTED ? undefined : displayName} url={avatarUrl} />
              <span className="cut">{displayName}</span>
              {handle && <span className="muted small cut">{handle}</span>}
              <span className="push muted number">{tickets.length}</span>
            </label>
          ))}
        </div>
      </div>
      <footer className="qm-dialog__foot">
        <Button onClick={onClose}>Cancel</Button>
        <Button
          look="primary"
          disabled={chosen.length === 0}
          onClick={() => onGenerate(reportWithSelectedContributors(contributions, chosen))}
        >
          Generate report
        </Button>
      </footer>
    </Dialog>
  )
}
