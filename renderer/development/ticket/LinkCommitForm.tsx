/*
 * Searches the stored commits as somebody types and hands the pressed one to `onLink`. The form
 * does no linking itself: its parent does that, passes back a refusal as `failure`, and decides
 * when the form closes.
 */
import { useState } from 'react'
import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'
import { Banner } from '../../foundation/components/Banner'
import { SearchInput } from '../../foundation/components/SearchInput'
import { useEscape } from '../../foundation/layers/useEscape'
import { useReplyOrFailure } from '../../foundation/useReplyOrFailure'
import { useSettledText } from '../../foundation/useSettledText'
import { CommitLine } from './LinkedCommits'

/**
 * Also tells whether to ask for a longer text: a reply of exactly 8 may have been cut short, one
 * of 7 was not.
 */
const SEARCH_LIMIT = 8

interface LinkCommitFormProps {
  failure?: string
  onLink: (commit: GitCommit) => void
  onCancel: () => void
}

/** Finds a stored commit for the ticket. Escape closes it before the ticket. */
export function LinkCommitForm({ failure, onLink, onCancel }: LinkCommitFormProps) {
  useEscape(onCancel)
  const [query, setQuery] = useState('')
  const wanted = query.trim()
  const settled = useSettledText(wanted)
  // The key depends on the current text as well as the settled one, so a blank field ends the
  // search at once, even if the last settled text is still there.
  const { reply: found, failure: searchFailure } = useReplyOrFailure(
    wanted && settled ? settled : undefined,
    (text: string) => window.quartzMill.searchGitLabCommits(text, SEARCH_LIMIT),
    'Unable to search commits.',
    { keepLast: true },
  )
  // A refused link goes before a failed search, as there is one banner for both.
  const told = failure ?? searchFailure
  return (
    <div className="link-commit">
      <SearchInput
        autoFocus
        placeholder="Search by sha or commit message…"
        value={query}
        onChange={setQuery}
      />
      {told && (
        <Banner tone="bad" boxed>
          {told}
        </Banner>
      )}
      {found?.length ? (
        <ul>
          {found.map(commit => (
            <li key={commit.id}>
              <button
                type="button"
                className="qm-menu-row linked-commit"
                data-tooltip={`Link ${commit.shortSha} to this ticket`}
                onClick={() => onLink(commit)}
              >
                <CommitLine commit={commit} />
              </button>
            </li>
          ))}
        </ul>
      ) : (
        found && <p className="muted small">No commits match that search.</p>
      )}
      {found?.length === SEARCH_LIMIT && (
        <p className="muted small">The best {SEARCH_LIMIT} matches. Type more to find others.</p>
      )}
    </div>
  )
}
