/*
 * Lays out the wizard for a provider that takes a local token or a cloud connection. Signed out,
 * the fields stand directly in the form. Signed in, the cloud buttons come first, and the fields
 * move into a disclosure with a submit button of their own. A token goes through the submit hook
 * either way, whereas a cloud takeover bypasses it and keeps its state in `CloudConnection`.
 */
import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { Button } from '../../foundation/components/Button'
import { CloudConnection } from './CloudConnection'
import type { ConnectionWizardProps } from './ConnectionWizardProps'
import { ProviderWizardFrame } from './ProviderWizardFrame'
import { useConnectionWizardSubmit } from './useConnectionWizardSubmit'

interface TokenConnectionWizardProps extends ConnectionWizardProps {
  provider: string
  /**
   * Takes no arguments, as the caller that owns the fields closes over their values.
   */
  connect: () => Promise<ConnectionSummary>
  adopt: () => Promise<ConnectionSummary>
  /** Whether every field holds something. */
  filled: boolean
  localSecret: string
  cloudMessage: string
  disclosureTitle: string
  disclosureNote: string
  /** The fields for the token and for what belongs to it. */
  children: ReactNode
}

/** Connects with a token of the user's own, or through QuartzMill Cloud if the user is signed in there. */
export function TokenConnectionWizard({
  provider,
  connect,
  adopt,
  filled,
  localSecret,
  cloudMessage,
  disclosureTitle,
  disclosureNote,
  children,
  signedInToCloud,
  ...frame
}: TokenConnectionWizardProps) {
  // `onDone` also stays in `frame`, because the panel calls it from the button below the success
  // message. `CloudConnection` calls it itself right after adopting, so a takeover shows no such
  // message.
  const { onConnected, onDone } = frame
  const submission = useConnectionWizardSubmit(connect, onConnected, `Unable to connect ${provider}.`)
  // Needed for the button in the disclosure; the panel works out the same for its own.
  const testing = submission.state === 'testing'
  // `showSubmit` is the opposite of `signedInToCloud`, so the token has one submit button in
  // either layout: the panel's or the one in the disclosure. `filled` has to reach both.
  return (
    <ProviderWizardFrame
      {...frame}
      sectionLabel={provider}
      providerName={provider}
      securityMessage={
        signedInToCloud
          ? cloudMessage
          : `The token is tested with ${provider} first, then stored encrypted on this computer. It is never shown again.`
      }
      submission={submission}
      successMessage={`${provider} connection verified and saved.`}
      showSubmit={!signedInToCloud}
      submitDisabled={!filled}
    >
      {signedInToCloud ? (
        <>
          <CloudConnection
            provider={provider}
            localSecret={localSecret}
            adopt={adopt}
            onConnected={onConnected}
            onDone={onDone}
          />
          <details className="connection-wizard__local">
            <summary>
              <ChevronRight />
              {disclosureTitle}
            </summary>
            <p className="muted small">{disclosureNote}</p>
            {children}
            <Button type="submit" busy={testing} disabled={!filled}>
              {testing ? 'Testing…' : 'Connect local token'}
            </Button>
          </details>
        </>
      ) : (
        children
      )}
    </ProviderWizardFrame>
  )
}
