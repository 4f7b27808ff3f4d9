/*
 * Fills the single-key wizard with OpenRouter's texts and its back-end call, which takes the typed
 * key wrapped in an object.
 */
import { ApiKeyConnectionWizard } from './ApiKeyConnectionWizard'
import type { ConnectionWizardProps } from './ConnectionWizardProps'

export function OpenRouterConnectionWizard(props: ConnectionWizardProps) {
  return (
    <ApiKeyConnectionWizard
      {...props}
      providerName="OpenRouter"
      keyPlaceholder="sk-or-…"
      securityMessage="Your API key is validated in the main process, encrypted in SQLite, and never exposed back to the renderer."
      connect={apiKey => window.quartzMill.connectOpenRouter({ apiKey })}
    />
  )
}
