/*
 * Gives the shared token wizard its Jira fields, texts and back-end calls. Renewing a connection
 * fills in the site and the email from it, while the token has to be typed again.
 */
import { useState } from 'react'
import type { ConnectionWizardProps } from './ConnectionWizardProps'
import { TokenConnectionWizard } from './TokenConnectionWizard'
import { WizardField } from './WizardField'

export function JiraConnectionWizard(props: ConnectionWizardProps) {
  const { renewed } = props
  // Also false for a first connection, where `renewed` is undefined. The cursor then begins at the
  // site, which is still empty, unlike the GitLab host with its preset address.
  const isAddressTrusted = renewed?.lastSyncedAt !== undefined
  const [site, setSite] = useState(renewed?.baseUrl ?? '')
  const [email, setEmail] = useState(renewed?.accountEmail ?? '')
  const [apiToken, setApiToken] = useState('')
  // The values go to `connectJira` as typed: ' northgate/' keeps its space and its slash. `filled`
  // only looks for empty strings. The email field's type makes the browser check the address
  // before the form's submit event is sent.
  return (
    <TokenConnectionWizard
      {...props}
      provider="Jira"
      connect={() => window.quartzMill.connectJira({ site, email, apiToken })}
      adopt={() => window.quartzMill.adoptCloudAtlassian()}
      filled={Boolean(site && email && apiToken)}
      localSecret="Jira API token"
      cloudMessage="Connect Atlassian in QuartzMill Cloud. Access leases stay in the memory of the back-end process, and provider refresh credentials never reach this computer."
      disclosureTitle="Use a local API token during migration"
      disclosureNote="Legacy mode keeps the token encrypted on this computer. It remains available until you explicitly verify and adopt cloud-managed access."
    >
      <WizardField
        label="Jira site"
        autoFocus={!isAddressTrusted}
        placeholder="your-team.atlassian.net"
        value={site}
        onChange={setSite}
      />
      <WizardField
        label="Email"
        type="email"
        autoComplete="email"
        placeholder="you@example.com"
        value={email}
        onChange={setEmail}
      />
      <WizardField
        label="API token"
        note="Confluence pages need a token without scopes."
        autoFocus={isAddressTrusted}
        type="password"
        autoComplete="off"
        placeholder="Atlassian API token"
        value={apiToken}
        onChange={setApiToken}
      />
    </TokenConnectionWizard>
  )
}
