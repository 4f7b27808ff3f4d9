import { Banner } from '../../foundation/components/Banner'
import { LinkedText } from '../../foundation/text/LinkedText'
import type { ShellProps } from '../hosts/ShellProps'

/** What the shell has to say, above the view, or on the ticket that lies over it. */
export function AppNotice({ state: { appNotice }, actions }: ShellProps) {
  if (!appNotice) return null
  return (
    <Banner tone={appNotice.kind === 'error' ? 'bad' : 'info'} onDismiss={actions.dismissNotice}>
      <LinkedText text={appNotice.text} />
    </Banner>
  )
}
