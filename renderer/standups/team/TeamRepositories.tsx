/*
 * Lets the user search the GitLab projects and tick those that belong to the team. The search text
 * is the only state here, while the chosen ids belong to the parent and are replaced as a whole
 * through `onChange`. The search narrows what is listed and what the button acts on, but never
 * drops a choice that it hides.
 */
import { useState } from 'react'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { Button } from '../../foundation/components/Button'
import { Checkbox } from '../../foundation/components/Checkbox'
import { EmptyState } from '../../foundation/components/EmptyState'
import { SearchInput } from '../../foundation/components/SearchInput'

interface TeamRepositoriesProps {
  projects: readonly GitLabProject[]
  chosenIds: readonly string[]
  onChange: (ids: readonly string[]) => void
}

export function TeamRepositories({ projects, chosenIds, onChange }: TeamRepositoriesProps) {
  const [query, setQuery] = useState('')
  // A blank search gives an empty text, which every name includes, so all projects are shown.
  const wanted = query.trim().toLowerCase()
  const shown = projects.filter(({ name, pathWithNamespace }) =>
    [name, pathWithNamespace].some(text => text.toLowerCase().includes(wanted)),
  )
  const shownIds = shown.map(({ id }) => id)
  // `every` is true for an empty list, so without the length check a search that finds nothing
  // would count as all chosen.
  const allChosen = shown.length > 0 && shownIds.every(id => chosenIds.includes(id))
  // The choices that the search hides, which are what remains after "Clear shown". With 1, 2 and 3
  // chosen and 2 and 3 shown, clearing leaves 1. With 3 and 4 shown, the button selects instead
  // and gives 1, 2, 3 and 4, as the Set keeps 3 from appearing twice.
  const others = chosenIds.filter(id => !shownIds.includes(id))
  return (
    <section className="team-repositories" aria-label="GitLab projects">
      <header className="team-edit__part">
        <h3>GitLab projects</h3>
        <span className="muted">
          {chosenIds.length} selected{wanted && ` · ${shown.length} shown`}
        </span>
      </header>
      <div className="team-repositories__search">
        <SearchInput placeholder="Search repositories" value={query} onChange={setQuery} />
        <Button
          disabled={shown.length === 0}
          onClick={() => onChange(allChosen ? others : [...new Set([...chosenIds, ...shownIds])])}
        >
          {allChosen ? 'Clear shown' : 'Select shown'}
        </Button>
      </div>
      <div className="team-repositories__list qm-scroll">
        {shown.length === 0 && (
          <EmptyState>
            {projects.length === 0 ? 'No GitLab projects synced' : 'No matching repositories'}
          </EmptyState>
        )}
        {shown.map(({ id, name, pathWithNamespace }) => (
          <Checkbox
            key={id}
            className="team-repository"
            checked={chosenIds.includes(id)}
            onChange={isChosen =>
              onChange(isChosen ? [...chosenIds, id] : chosenIds.filter(chosen => chosen !== id))
            }
          >
            <span className="cut">{name}</span>
            <span className="cut muted small">{pathWithNamespace}</span>
          </Checkbox>
        ))}
      </div>
    </section>
  )
}
