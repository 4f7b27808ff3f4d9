import { useSyncExternalStore } from 'react'
import { Banner } from '../../foundation/components/Banner'
import { CopyButton } from '../../foundation/components/CopyButton'
import { News } from '../../foundation/components/News'
import { LinkedText } from '../../foundation/text/LinkedText'
import { followUnsaved, readUnsaved } from '../../foundation/unsaved'
import type { ShellProps } from '../hosts/ShellProps'
import { UnsavedNames } from './UnsavedNames'

/** What the shell has to say, above the view, or on the ticket that lies over it. */
export function AppNotice({ state, actions }: ShellProps) {
  const { appNotice } = state
  const all = useSyncExternalStore(followUnsaved, readUnsaved)
  const unsaved = appNotice?.unsaved?.filter(key => all.has(key))
  return (
    <News>
      {appNotice && unsaved?.length !== 0 && (
        <Banner
          inNews
          tone={appNotice.kind === 'error' ? 'bad' : 'info'}
          actions={appNotice.typed && <CopyButton labelled label="Copy your text" text={appNotice.typed} />}
          onDismiss={actions.dismissNotice}
        >
          <LinkedText text={appNotice.text} />
          {unsaved && <UnsavedNames keys={unsaved} state={state} onOpen={actions.openUnsaved} />}
        </Banner>
      )}
    </News>
  )
}
