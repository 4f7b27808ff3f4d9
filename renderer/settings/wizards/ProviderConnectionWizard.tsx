/*
 * Looks up the wizard for a provider id in a table and passes the other props on unchanged.
 */
import type { ComponentType } from 'react'
import type { ConnectionWizardProps } from './ConnectionWizardProps'
import { GitLabConnectionWizard } from './GitLabConnectionWizard'
import { JiraConnectionWizard } from './JiraConnectionWizard'
import { OpenRouterConnectionWizard } from './OpenRouterConnectionWizard'

const wizards: Record<string, ComponentType<ConnectionWizardProps>> = {
  jira: JiraConnectionWizard,
  gitlab: GitLabConnectionWizard,
  openrouter: OpenRouterConnectionWizard,
}

interface ProviderConnectionWizardProps extends ConnectionWizardProps {
  providerId: string
}

/** Connects the workspace that is shown to one provider. */
export function ProviderConnectionWizard({ providerId, ...props }: ProviderConnectionWizardProps) {
  // An id without an entry gives undefined, and nothing is rendered. Another known id gives
  // another component type, so React drops the old wizard with what was typed in it.
  const Wizard = wizards[providerId]
  return Wizard && <Wizard {...props} />
}
