/*
 * Opens a dialog, a drawer and a confirmation, each from its own button. Dialog and drawer have
 * separate flags in Section, so the dialog can be opened from inside the drawer while the drawer
 * stays open. The confirmation is kept by useConfirm, which returns both the function that asks
 * and the element to render.
 */
import { X } from 'lucide-react'
import { useRef, useState } from 'react'
import { Button } from '../../foundation/components/Button'
import { Dialog } from '../../foundation/components/Dialog'
import { Drawer } from '../../foundation/components/Drawer'
import { Field } from '../../foundation/components/Field'
import { Heading } from '../../foundation/components/Heading'
import { IconButton } from '../../foundation/components/IconButton'
import { useConfirm } from '../../foundation/components/useConfirm'
import { Select } from '../../foundation/controls/select/Select'

export const title = 'Overlays'
export const order = 7

/**
 * The label is also the value, so the theme state must hold one of these exact strings.
 */
const THEMES = ['Default Void', 'Glacier', 'Lemonade Stand'].map(label => ({ value: label, label }))

export function Section() {
  // Handed to Drawer as its anchor. The drawer is rendered inside this element, while the dialog
  // and the confirmation are placed after it.
  const canvas = useRef<HTMLDivElement>(null)
  const [dialog, setDialog] = useState(false)
  const [drawer, setDrawer] = useState(false)
  // Starts between the limits given to the drawer, 320 and 720. It is kept here and not in the
  // drawer, so a width the user has set survives closing and reopening.
  const [width, setWidth] = useState(440)
  const [theme, setTheme] = useState('Glacier')
  // The confirmation element must stay in the returned markup, since confirm on its own has
  // nowhere to show the question. Its answer is not used here.
  const { confirm, confirmation } = useConfirm()
  const close = () => setDialog(false)
  return (
    <>
      <div ref={canvas} className="gallery__canvas">
        <div className="bar">
          <Button onClick={() => setDialog(true)}>Open a dialog</Button>
          <Button onClick={() => setDrawer(true)}>Open a drawer</Button>
          <Button
            onClick={() =>
              confirm('Delete workspace', 'Its mirrored tickets go with it.', 'Delete workspace')
            }
          >
            Ask
          </Button>
          <span className="qm-tooltip gallery__tooltip">Snooze for 3 days</span>
        </div>
        <Drawer
          open={drawer}
          onClose={() => setDrawer(false)}
          name="Task"
          closeLabel="Close task panel"
          resizeLabel="Resize task panel"
          anchorRef={canvas}
          width={width}
          minWidth={320}
          maxWidth={720}
          onWidthChange={setWidth}
        >
          <header className="qm-dialog__head">
            <Heading label="PAY-1482" title="Refund webhook is retried after a 409" />
            <IconButton icon={X} label="Close" onClick={() => setDrawer(false)} />
          </header>
          <div className="qm-dialog__body">
            <Button onClick={() => setDialog(true)}>Open a dialog over it</Button>
          </div>
        </Drawer>
      </div>
      {confirmation}
      {dialog && (
        <Dialog
          label="Workspace"
          title="New workspace"
          note="A fresh silo for another client, employer, or personal project."
          onClose={close}
        >
          <form
            onSubmit={event => {
              // Without this the browser would submit the form itself and reload the page, losing
              // the state of the gallery.
              event.preventDefault()
              // Unmounts the dialog. The name field is uncontrolled and starts empty next time,
              // whereas the chosen theme lives in Section and is kept.
              close()
            }}
          >
            <div className="qm-dialog__body qm-scroll">
              <Field label="Name">
                <input className="qm-input" placeholder="Acme Corp" autoFocus />
              </Field>
              <Field label="Theme">
                <Select value={theme} onChange={setTheme} options={THEMES} />
              </Field>
            </div>
            <footer className="qm-dialog__foot">
              <Button onClick={close}>Cancel</Button>
              <Button look="primary" type="submit">
                Create
              </Button>
            </footer>
          </form>
        </Dialog>
      )}
    </>
  )
}
