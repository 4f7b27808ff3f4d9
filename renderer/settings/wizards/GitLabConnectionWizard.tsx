/*
 * Gives the shared token wizard its GitLab fields, texts and back-end calls. Host and token are
 * held here, `connect` closes over them, and `filled` tells the shared wizard whether both hold
 * something.
 */
import { useState } from 'react'
import type { ConnectionWizardProps } from './ConnectionWizardProps'
import { TokenConnectionWizard } from './TokenConnectionWizard'
import { WizardField } from './WizardField'

const PUBLIC_GITLAB = 'https://gitlab.com'

export function GitLabConnectionWizard(props: ConnectionWizardProps) {
  const { renewed } = props
  // Decides which field gets the cursor. A first connection begins at the token, as the host
  // already holds the public address. A renewed one does so only with a `lastSyncedAt`; otherwise
  // the host comes first, to be looked at before a token is typed.
  const isAddressTrusted = !renewed || renewed.lastSyncedAt !== undefined
  // Read on mount only: a later change of `renewed` leaves what was typed alone.
  const [host, setHost] = useState(renewed?.baseUrl ?? PUBLIC_GITLAB)
  const [personalAccessToken, setPersonalAccessToken] = useState('')
  return (
    <TokenConnectionWizard
      {...props}
      provider="GitLab"
      connect={() => window.quartzMill.connectGitLab({ host, personalAccessToken })}
      adopt={() => window.quartzMill.adoptCloudGitLab()}
      filled={Boolean(host && personalAccessToken)}
      localSecret="GitLab token"
      cloudMessage="Connect GitLab in QuartzMill Cloud. Access leases stay in the memory of the back-end process, and rotating provider credentials never reach desktop storage."
      disclosureTitle="Use a local personal access token during migration"
      disclosureNote="Legacy mode exposes the token to this setup form and stores it encrypted on this computer. It remains available only until you explicitly verify and adopt cloud-managed access."
    >
      <WizardField
        label="GitLab host"
        autoFocus={!isAddressTrusted}
        placeholder={PUBLIC_GITLAB}
        value={host}
        onChange={setHost}
      />
      <WizardField
        label="Personal access token"
        autoFocus={isAddressTrusted}
        type="password"
        autoComplete="off"
        placeholder="glpat-…"
        value={personalAccessToken}
        onChange={setPersonalAccessToken}
      />
    </TokenConnectionWizard>
  )
}
