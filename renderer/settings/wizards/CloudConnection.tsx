/*
 * Offers two buttons: one opens the connections in the cloud, the other switches the workspace to
 * the connection made there. The switch runs in a fixed order: ask, adopt, hand the connection on,
 * close the wizard. While it runs its button is busy, and a failure appears below the buttons.
 */
import { ExternalLink, ShieldCheck } from 'lucide-react'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { Button } from '../../foundation/components/Button'
import { useConfirm } from '../../foundation/components/useConfirm'
import { useAttempt } from '../../foundation/useAttempt'
import { useIsShown } from '../../foundation/useIsShown'
import { WizardFailure } from './WizardFailure'

interface CloudConnectionProps {
  provider: string
  /** What the cloud's connection replaces, such as "Jira API token". */
  localSecret: string
  /**
   * If this rejects, neither `onConnected` nor `onDone` is called, and the wizard stays open for
   * another try.
   */
  adopt: () => Promise<ConnectionSummary>
  onConnected: (connection: ConnectionSummary) => void
  onDone: () => void
}

/** Takes over a connection that was made in QuartzMill Cloud. */
export function CloudConnection({ provider, localSecret, adopt, onConnected, onDone }: CloudConnectionProps) {
  const { running, failure, attempt } = useAttempt()
  const { confirm, confirmation } = useConfirm()
  const shown = useIsShown()

  async function take() {
    // Asked beforehand because going on removes the saved local secret. A refusal returns before
    // `adopt` is called.
    const sure = await confirm(
      `Use connected cloud ${provider}`,
      `QuartzMill will verify a ${provider} read through QuartzMill Cloud, switch this workspace to cloud-managed access, and remove its saved local ${localSecret}. Continue?`,
      `Use cloud ${provider}`,
      'primary',
    )
    if (!sure) return
    // `onConnected` comes before the check of `shown`, so a connection that was adopted after the
    // wizard closed still reaches the caller.
    const verify = async () => {
      onConnected(await adopt())
      // A wizard that was closed meanwhile must not close the one that was opened after it.
      if (shown.current) onDone()
    }
    await attempt(verify, `The cloud-managed ${provider} connection could not be verified.`)
  }

  return (
    <>
      <div className="connection-wizard__cloud">
        <Button
          look="primary"
          icon={ExternalLink}
          onClick={() => window.quartzMill.openCloudConnections().catch(() => {})}
        >
          Manage in QuartzMill Cloud
        </Button>
        <Button icon={ShieldCheck} busy={running} onClick={take}>
          {running ? 'Verifying cloud access…' : `Use connected cloud ${provider}`}
        </Button>
      </div>
      {failure && <WizardFailure>{failure}</WizardFailure>}
      {confirmation}
    </>
  )
}
