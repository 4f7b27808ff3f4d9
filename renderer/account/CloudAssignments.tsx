import type { CloudBindingSnapshot } from '../../shared/cloud/cloudSetupSync'
import { findProvider } from '../../shared/connections/providers'
import { describeState } from './describeState'

/** Services that the cloud can connect and this application can't read. */
const UNSUPPORTED = ['github', 'linear']

/** What the company lets the workspace read through the account. */
export function CloudAssignments({ assignments }: { assignments: readonly CloudBindingSnapshot[] }) {
  if (!assignments.length) return <p className="settings-note">No cloud connections assigned yet.</p>
  return (
    <ul className="setup-sync__assignments" aria-label="Cloud connection assignments">
      {assignments.map(({ id, capability, resourceDisplayName, providerId, status }) => (
        <li key={id}>
          <span className="cut">{resourceDisplayName}</span>
          <span className="setup-sync__service">{serviceOf(capability)}</span>
          <span className="setup-sync__state">
            {UNSUPPORTED.includes(providerId) ? 'Managed in cloud · unsupported here' : describeState(status)}
          </span>
        </li>
      ))}
    </ul>
  )
}

/** A capability such as "jira-read" begins with the service that it is for. */
function serviceOf(capability: string): string | undefined {
  return findProvider(capability.split('-')[0]!)?.name
}
