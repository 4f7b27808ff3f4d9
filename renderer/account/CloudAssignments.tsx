import type { CloudBindingSnapshot } from '../../shared/cloud/cloudSetupSync'
import { findProvider } from '../../shared/connections/providers'
import { describeState } from './describeState'

const UNSUPPORTED = ['github', 'linear']

/** What the company lets the workspace read through the account. */
export function CloudAssignments({ assignments }: { assignments: readonly CloudBindingSnapshot[] }) {
  if (!assignments.length) return <p className="settings-note">No cloud connections assigned yet.</p>
  return (
    <ul className="setup-sync__assignments" aria-label="Cloud connection assignments">
      {assignments.map(({ id, capability, resourceDisplayName, providerId, status }) => (
        <li key={id}>
          <span className="cut">{resourceDisplayName}</span>
          <span className="setup-sync__service">{findProvider(capability.split('-')[0]!)?.name}</span>
          <span className="setup-sync__state">
            {UNSUPPORTED.includes(providerId) ? 'Managed in cloud · unsupported here' : describeState(status)}
          </span>
        </li>
      ))}
    </ul>
  )
}
