/*
 * Shows a ticket's commits and lets somebody link one more. The list is loaded on opening and
 * again when `syncedAt` changes; a link made here lists it once more, without waiting for a sync.
 * The form reports the chosen commit, and the panel links it, lists again and then closes the
 * form.
 */
import './ticketDevelopment.css'
import { useRef, useState } from 'react'
import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Button } from '../../foundation/components/Button'
import { Heading } from '../../foundation/components/Heading'
import { failureText } from '../../foundation/failureText'
import { useReplyOrFailure } from '../../foundation/useReplyOrFailure'
import { useStateOf } from '../../foundation/useStateOf'
import { LinkCommitForm } from './LinkCommitForm'
import { LinkedCommits } from './LinkedCommits'

export interface TicketDevelopmentPanelProps {
  ticket: Ticket
  gitlabConnected: boolean
  /** When GitLab was last synced. With each sync the commits are listed again. */
  syncedAt?: string
  jiraConnected: boolean
  onOpenCommit?: (commit: GitCommit) => void
}

/** The commits that belong to a ticket: those that name it, and those that somebody linked by hand. */
export function TicketDevelopmentPanel(props: TicketDevelopmentPanelProps) {
  // The key gives each ticket a panel of its own, so an open form, a failure or a list never
  // carries over to the next ticket.
  return <Panel key={props.ticket.id} {...props} />
}

function Panel({
  ticket,
  gitlabConnected,
  syncedAt = '',
  jiraConnected,
  onOpenCommit,
}: TicketDevelopmentPanelProps) {
  const [linking, setLinking] = useState(false)
  const [linkFailure, setLinkFailure] = useState<string>()
  // Without a sync time the key is the empty string, which still loads the list; `undefined`
  // stands for no connection.
  const { reply: listed, failure } = useReplyOrFailure(
    gitlabConnected ? syncedAt : undefined,
    () => window.quartzMill.listGitLabCommitsForTicket(ticket.id),
    'Unable to load commits.',
    { keepLast: true },
  )
  /** The commits as they were listed again after one was linked. */
  const [listedAgain, setListedAgain] = useStateOf<GitCommit[] | undefined>(listed, undefined)

  const toggle = useRef<HTMLButtonElement>(null)
  function closeForm() {
    // Has to run before the form goes, while the focus can still be found in it. Focus that is
    // elsewhere stays there.
    if (document.activeElement?.closest('.link-commit')) toggle.current?.focus({ preventScroll: true })
    setLinking(false)
  }

  async function link(commit: GitCommit) {
    setLinkFailure(undefined)
    try {
      const { id: ticketId, key: jiraKey } = ticket
      await window.quartzMill.linkGitLabCommitTicket({ commitId: commit.id, ticketId, jiraKey })
      // The form closes after this, so the new commit is in the list by the time the form is gone.
      setListedAgain(await window.quartzMill.listGitLabCommitsForTicket(ticketId))
      closeForm()
    } catch (error) {
      setLinkFailure(failureText(error, 'Unable to link commit.'))
    }
  }

  // The list fetched after a link is newer than `listed`, so it goes first until a sync brings
  // another.
  const commits = listedAgain ?? listed

  /** Says why no commits are listed; undefined when some are. */
  function explainNone(): string | undefined {
    // The order matters: a missing connection is named before anything about the list, even when
    // commits were loaded earlier. A failure to load is told only while there is no list at all.
    if (!gitlabConnected) return `Connect GitLab and sync to see commits linked to ${ticket.key}.`
    if (!jiraConnected) return 'Connect Jira to resolve ticket keys in commit messages.'
    if (!commits) return failure ?? 'Loading commits…'
    if (commits.length > 0) return undefined
    return `No linked commits yet. Sync GitLab repos whose messages mention ${ticket.key}.`
  }
  // Without a note there is at least one commit, so the `?? []` below merely satisfies the type.
  const note = explainNone()

  return (
    <section className="task-section">
      <header className="panel__head">
        <Heading line level={3} label="Development" title="Linked GitLab commits" />
        {gitlabConnected && (
          <Button
            ref={toggle}
            small
            look="ghost"
            className="push"
            aria-expanded={linking}
            onClick={() => {
              // Clears an old refusal, or it would greet whoever opens the form again.
              setLinkFailure(undefined)
              setLinking(!linking)
            }}
          >
            {linking ? 'Cancel' : 'Link commit'}
          </Button>
        )}
      </header>
      {linking && <LinkCommitForm failure={linkFailure} onLink={link} onCancel={closeForm} />}
      {note ? (
        <p className="task-section__body muted">{note}</p>
      ) : (
        <LinkedCommits commits={commits ?? []} onOpenCommit={onOpenCommit} />
      )}
    </section>
  )
}
