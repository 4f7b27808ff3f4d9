/*
 * Asks for the layout of the picture before it is exported. The parent holds the choice and does
 * the export; this dialog only reports clicks through its callbacks.
 */
import type { SprintSummaryGraphicInput } from '../../../../shared/insights/sprintSummary'
import { Button } from '../../../foundation/components/Button'
import { Dialog } from '../../../foundation/components/Dialog'

/**
 * Taken from the input of the export, so that a layout offered here is one that the export
 * accepts.
 */
export type Layout = SprintSummaryGraphicInput['layout']

/**
 * Shown in this order. The `id` is at once the value handed to `onChoose` and the `data-layout` of
 * the little picture. The compiler rejects an unknown id but doesn't notice a layout that is left
 * out.
 */
const LAYOUTS: readonly { id: Layout; label: string; note: string }[] = [
  { id: 'tall', label: 'Tall', note: 'Single-column report for scrolling or sharing in docs.' },
  { id: 'wide', label: 'Wide', note: 'Three columns for a slide or a screen in the room.' },
]

interface GraphicLayoutDialogProps {
  layout: Layout
  /**
   * Disables only the export button, so that a second export can't be started from here while one
   * runs. Choosing and cancelling still work.
   */
  exporting: boolean
  onChoose: (layout: Layout) => void
  onClose: () => void
  /**
   * Carries no layout: the parent uses the one it was last given through `onChoose`.
   */
  onExport: () => void
}

export function GraphicLayoutDialog({
  layout,
  exporting,
  onChoose,
  onClose,
  onExport,
}: GraphicLayoutDialogProps) {
  return (
    <Dialog label="Graphic Export" title="Choose layout" onClose={onClose}>
      <div className="qm-dialog__body graphic-layouts" role="radiogroup" aria-label="Layout">
        {LAYOUTS.map(({ id, label, note }) => (
          <label key={id} className="graphic-layout" data-layout={id}>
            <span className="graphic-layout__picture" aria-hidden>
              <i />
              <i />
              <i />
            </span>
            <span className="qm-check-label">
              <input
                type="radio"
                name="layout"
                className="qm-check"
                checked={id === layout}
                onChange={() => onChoose(id)}
              />
              {label}
            </span>
            <span className="muted small">{note}</span>
          </label>
        ))}
      </div>
      <footer className="qm-dialog__foot">
        <Button onClick={onClose}>Cancel</Button>
        <Button look="primary" disabled={exporting} onClick={onExport}>
          Export PNG
        </Button>
      </footer>
    </Dialog>
  )
}
