import { ExternalLink } from 'lucide-react'
import type { CloudAuthState } from '../../shared/cloudAccount'
import { Banner } from '../foundation/components/Banner'
import { Button } from '../foundation/components/Button'
import { useAttempt } from '../foundation/useAttempt'

interface AccountActionsProps {
  status: CloudAuthState['status']
  onSignIn: () => void
  onCancel: () => void
  onSignOut: () => void
}

export function AccountActions({ status, onSignIn, onCancel, onSignOut }: AccountActionsProps) {
  const { failure, attempt } = useAttempt()
  if (status === 'signed_in')
    return (
      <>
        <div className="settings-actions">
          <Button
            icon={ExternalLink}
            onClick={() =>
              attempt(() => window.quartzMill.openCloudConnections(), 'Unable to open QuartzMill Cloud.')
            }
          >
            Manage cloud connections
          </Button>
          <Button onClick={onSignOut}>Sign out on this desktop</Button>
        </div>
        {failure && (
          <Banner tone="bad" boxed>
            {failure}
          </Banner>
        )}
      </>
    )
  if (status === 'requesting' || status === 'awaiting_browser')
    return (
      <div className="settings-actions">
        <Button busy>Waiting for browser approval</Button>
        <Button look="ghost" onClick={onCancel}>
          Cancel
        </Button>
      </div>
    )
  return (
    <div className="settings-actions">
      <Button look="primary" icon={ExternalLink} onClick={onSignIn}>
        Sign in through QuartzMill Cloud
      </Button>
    </div>
  )
}
