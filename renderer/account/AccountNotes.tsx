import type { CloudAuthState } from '../../shared/cloud/cloudAccount'
import { Banner } from '../foundation/components/Banner'

/** Tells why there is no session, and that one won't outlast the application. */
export function AccountNotes({ account }: { account: CloudAuthState }) {
  const failure = describeFailure(account)
  return (
    <>
      {account.storageMode === 'session-only' && (
        <Banner tone="info" boxed>
          Secure OS credential storage is unavailable, so QuartzMill will not keep this session after the app
          closes.
        </Banner>
      )}
      {failure && (
        <Banner tone="bad" boxed>
          {failure}
        </Banner>
      )}
    </>
  )
}

/** The back end may say itself why signing in failed or a session has ended. */
function describeFailure({ status, message }: CloudAuthState): string | undefined {
  if (status === 'denied') return 'The browser denied this desktop. Start again when ready.'
  if (status === 'expired') return message || 'The approval code expired. Start a new sign-in.'
  if (status === 'signed_out') return message
  if (status === 'offline' || status === 'error') return message || 'QuartzMill could not finish signing in.'
  return undefined
}
