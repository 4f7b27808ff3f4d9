/*
 * Asks for one key in a password field and hands it to the caller's `connect`. The key is held in
 * this component's state, the submit hook runs the call and tracks its outcome, and the shared
 * frame shows the form, the failure or the success from that outcome.
 */
import { useState } from 'react'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { ConnectionWizardProps } from './ConnectionWizardProps'
import { ProviderWizardFrame } from './ProviderWizardFrame'
import { useConnectionWizardSubmit } from './useConnectionWizardSubmit'
import { WizardField } from './WizardField'

interface ApiKeyConnectionWizardProps extends ConnectionWizardProps {
  providerName: string
  keyPlaceholder: string
  securityMessage: string
  connect: (apiKey: string) => Promise<ConnectionSummary>
}

/** Connects a service that takes a single key. */
export function ApiKeyConnectionWizard({
  providerName,
  keyPlaceholder,
  securityMessage,
  connect,
  onConnected,
  ...frame
}: ApiKeyConnectionWizardProps) {
  const [apiKey, setApiKey] = useState('')
  // An empty key is sent as well: no `submitDisabled` is passed on, so refusing it is left to
  // `connect`. The last argument is the text for a failure that brings no message of its own.
  const submission = useConnectionWizardSubmit(
    () => connect(apiKey),
    onConnected,
    `Unable to connect ${providerName}.`,
  )
  return (
    <ProviderWizardFrame
      {...frame}
      sectionLabel={providerName}
      providerName={providerName}
      securityMessage={securityMessage}
      submission={submission}
      successMessage={`${providerName} connection verified and saved.`}
    >
      <WizardField
        label="API key"
        type="password"
        autoComplete="off"
        autoFocus
        placeholder={keyPlaceholder}
        value={apiKey}
        onChange={setApiKey}
      />
    </ProviderWizardFrame>
  )
}
