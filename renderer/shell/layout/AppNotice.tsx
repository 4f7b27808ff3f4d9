import { useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react'
import { Banner } from '../../foundation/components/Banner'
import { CopyButton } from '../../foundation/components/CopyButton'
import { News } from '../../foundation/components/News'
import { isFocusLost } from '../../foundation/layers/isFocusLost'
import { LinkedText } from '../../foundation/text/LinkedText'
import { followUnsaved, readUnsaved } from '../../foundation/unsaved'
import { dropDraft } from '../../foundation/useDraft'
import type { ShellProps } from '../hosts/ShellProps'
import { nameElsewhere } from '../state/derive'
import { UnsavedNames } from './UnsavedNames'

export interface AppNoticeProps extends ShellProps {
  /** Before it moved to the ticket that opened, or back. */
  isNoticeTold: boolean
}

/** What the shell has to say, above the view, or on the ticket that lies over it. */
export function AppNotice({ state, actions, isNoticeTold }: AppNoticeProps) {
  const { appNotice } = state
  const workspace = nameElsewhere(state, appNotice?.workspaceId)
  const all = useSyncExternalStore(followUnsaved, readUnsaved)
  const unsaved = appNotice?.unsaved?.filter(key => all.has(key))
  const homeless = appNotice?.homeless
  const typed = homeless?.flatMap(key => all.get(key)?.text || []).join('\n\n')
  const [copied, setCopied] = useState<string>()
  const banner = useRef<HTMLDivElement>(null)

  // Somebody may still be typing when the ticket goes. The notice takes the keyboard, so that no key presses a button.
  useLayoutEffect(() => {
    if (homeless && isFocusLost()) banner.current?.focus()
  }, [homeless])

  function dismiss(): void {
    if (typed && typed === copied) homeless?.forEach(dropDraft)
    actions.dismissNotice()
  }

  /** Leads to the field that holds the unsaved text. It may stand far below in its ticket. */
  async function lead(key: string): Promise<void> {
    await actions.openUnsaved(key)
    document.querySelector<HTMLElement>(`[data-draft="${CSS.escape(key)}"]`)?.focus()
  }

  return (
    <News isTold={isNoticeTold}>
      {appNotice && unsaved?.length !== 0 && (
        <Banner
          ref={banner}
          inNews
          tone={appNotice.kind === 'error' ? 'bad' : 'info'}
          actions={
            typed && (
              <CopyButton labelled label="Copy your text" text={typed} onCopied={() => setCopied(typed)} />
            )
          }
          onDismiss={dismiss}
        >
          {workspace && `${workspace}: `}
          <LinkedText text={appNotice.text} />
          {unsaved && <UnsavedNames keys={unsaved} state={state} onOpen={lead} />}
        </Banner>
      )}
    </News>
  )
}
