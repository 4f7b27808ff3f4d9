/*
 * Lets a user pair GitLab authors with Jira users, by hand or by accepting a suggestion, and take
 * such links away. The outer component reads the users and the inner one changes the links. After
 * each change that succeeds, a counter goes up and everything is read again, so the lists always
 * come from the back end and are never patched here. Until the new reply arrives, the old lists
 * stay visible with their buttons disabled.
 */
import './userLink.css'
import { useState } from 'react'
import type { GitLabUsersForMapping } from '../../../shared/gitlab/identityLinks'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Heading } from '../../foundation/components/Heading'
import { SearchableSelect } from '../../foundation/controls/select/SearchableSelect'
import { useFocusAfterWork } from '../../foundation/layers/useFocusAfterWork'
import { useAttempt } from '../../foundation/useAttempt'
import { useReplyOrFailure } from '../../foundation/useReplyOrFailure'
import { portraitsOf } from '../../model/portraitsOf'
import { UserPairs } from './UserPairs'

export interface GitLabUserLinkPanelProps {
  gitlabConnected: boolean
  jiraConnected: boolean
}

/**
 * Counts from the start of the list, in the order in which the suggestions arrive.
 */
const SUGGESTIONS_SHOWN = 8

/** Links the people of GitLab with the same people in Jira. */
export function GitLabUserLinkPanel({ gitlabConnected, jiraConnected }: GitLabUserLinkPanelProps) {
  const connected = gitlabConnected && jiraConnected
  // Goes up with each change, so that the users are read again.
  const [reading, setReading] = useState(0)
  // The counter is the question and is also put into the reply, which tells later which reading
  // the reply belongs to. The last reply is kept during a new reading. Without that, the loading
  // text would take the place of the lists after each change, and the users chosen in the inner
  // component would be lost.
  const { reply: users, failure } = useReplyOrFailure(
    connected ? reading : undefined,
    async () => ({ ...(await window.quartzMill.listGitLabUsersForMapping()), reading }),
    'Unable to load users.',
    { keepLast: true },
  )
  // Has to stay below the hooks, which React needs to run in the same order on each render.
  if (!connected)
    return (
      <EmptyState className="settings-empty">
        Connect Jira and GitLab on the Connections tab to map authors between systems.
      </EmptyState>
    )
  // A failed reading takes the place of the whole panel. A failed change is shown inside the
  // mapping instead, and leaves the lists in place.
  if (failure)
    return (
      <Banner tone="bad" boxed>
        {failure}
      </Banner>
    )
  if (!users) return <EmptyState className="settings-empty">Loading users…</EmptyState>
  // After the first change reading is 1 while the kept reply still says 0, so the users count as
  // outdated until reply 1 is in.
  return (
    <UserMapping
      users={users}
      outdated={users.reading !== reading}
      onChanged={() => setReading(reading + 1)}
    />
  )
}

interface UserMappingProps {
  users: GitLabUsersForMapping
  /** A link was changed, and the users are being read again. */
  outdated: boolean
  /**
   * Called only after a change has succeeded, as a failed one leaves nothing new to read.
   */
  onChanged: () => void
}

function UserMapping({ users, outdated, onChanged }: UserMappingProps) {
  const { jiraUsers, gitlabUsers, links, suggestions } = users
  // An empty string means that no one is chosen. It is also the value of the first option, so
  // picking that option clears the choice and disables the link button.
  const [jiraUserId, setJiraUserId] = useState('')
  const [gitlabUserId, setGitLabUserId] = useState('')
  const { running, failure, attempt } = useAttempt()
  // Covers the saving and the reading after it. If it ended with the saving, a suggestion just
  // accepted could be clicked again before it leaves the list.
  const working = running || outdated
  // The ref sits on the element around all sections, because the button that was clicked may be
  // gone when the new lists are drawn.
  const mapping = useFocusAfterWork<HTMLDivElement>(working)
  const pictureOf = (id: string) => jiraUsers.find(person => person.id === id)?.avatarUrl
  // Falls back to the id, so a link to someone who is no longer among the users still has a name
  // to show and can be removed.
  const nameOf = (people: { id: string; displayName: string }[], id: string) =>
    people.find(person => person.id === id)?.displayName ?? id

  // Every change goes through here, so they share one running state and one failure.
  async function change(run: () => Promise<unknown>) {
    if (await attempt(run, 'Unable to save the link.')) onChanged()
  }

  // Of the empty messages, the one about missing GitLab authors comes first, since nothing can be
  // linked without them. The one about missing mappings is left out while suggestions are shown,
  // because those already offer a next step.
  return (
    <div ref={mapping}>
      <section className="settings-block">
        <div className="user-link__bar">
          <SearchableSelect
            ariaLabel="Jira user"
            searchPlaceholder="Search Jira users"
            value={jiraUserId}
            options={[
              { value: '', label: 'Jira user' },
              ...jiraUsers.map(({ id, displayName }) => ({ value: id, label: displayName })),
            ]}
            renderOptionLeading={portraitsOf(jiraUsers)}
            onChange={setJiraUserId}
          />
          <SearchableSelect
            ariaLabel="GitLab user"
            searchPlaceholder="Search GitLab users"
            value={gitlabUserId}
            options={[
              { value: '', label: 'GitLab user' },
              ...gitlabUsers.map(({ id, displayName, username }) => ({
                value: id,
                label: username ? `${displayName} (@${username})` : displayName,
              })),
            ]}
            onChange={setGitLabUserId}
          />
          <Button
            disabled={!jiraUserId || !gitlabUserId || working}
            onClick={() =>
              change(() =>
                window.quartzMill.upsertGitLabIdentityLink({
                  jiraUserId,
                  gitlabUserId,
                  linkSource: 'manual',
                }),
              )
            }
          >
            Link users
          </Button>
        </div>
        {failure && (
          <Banner tone="bad" boxed>
            {failure}
          </Banner>
        )}
      </section>
      {suggestions.length > 0 && (
        <section className="settings-block">
          <Heading level={4} title="Suggested matches" />
          <UserPairs
            pairs={suggestions.slice(0, SUGGESTIONS_SHOWN).map(suggestion => ({
              id: `${suggestion.jiraUserId} ${suggestion.gitlabUserId}`,
              avatarUrl: pictureOf(suggestion.jiraUserId),
              jiraName: suggestion.jiraDisplayName,
              gitlabName: suggestion.gitlabDisplayName,
              note: `${Math.round(suggestion.confidence * 100)}% match`,
              action: 'Accept',
              onAct: () =>
                change(() => {
                  // These names hide the state of the same name, so the ids are those of the
                  // suggestion and not of the two selects. Its own source and confidence go along,
                  // where a link made by hand says 'manual' and has no confidence. Confidence is a
                  // share of 1: 0.87 is shown as '87% match'.
                  const { jiraUserId, gitlabUserId, linkSource, confidence } = suggestion
                  // Leaves out the display names, which only serve the list.
                  const link = { jiraUserId, gitlabUserId, linkSource, confidence }
                  return window.quartzMill.upsertGitLabIdentityLink(link)
                }),
            }))}
            disabled={working}
          />
        </section>
      )}
      {gitlabUsers.length === 0 ? (
        <EmptyState className="settings-empty">
          No GitLab authors found yet. Run Sync GitLab on selected projects, then reopen this tab.
        </EmptyState>
      ) : links.length === 0 ? (
        suggestions.length === 0 && (
          <EmptyState className="settings-empty">
            No mappings yet. Link authors above or accept a suggested match.
          </EmptyState>
        )
      ) : (
        <section className="settings-block">
          <Heading level={4} title="Linked users" />
          <UserPairs
            pairs={links.map(link => ({
              id: link.id,
              avatarUrl: pictureOf(link.jiraUserId),
              jiraName: nameOf(jiraUsers, link.jiraUserId),
              gitlabName: nameOf(gitlabUsers, link.gitlabUserId),
              action: 'Unlink',
              tooltip: 'Remove this identity mapping',
              onAct: () => change(() => window.quartzMill.deleteGitLabIdentityLink(link.id)),
            }))}
            disabled={working}
          />
        </section>
      )}
    </div>
  )
}
