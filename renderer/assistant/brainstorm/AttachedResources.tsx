/*
 * Lists the resources attached to a session and lets the user remove them. The list itself belongs
 * to the parent: a removal goes to the back end first and then reaches the parent as a function
 * that edits its list. Local state holds just the id being removed, which marks the busy row.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import type { BrainstormResource, BrainstormResourceType } from '../../../shared/assistant/brainstorm'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Heading } from '../../foundation/components/Heading'
import { IconButton } from '../../foundation/components/IconButton'
import { useFocusAfterWork } from '../../foundation/layers/useFocusAfterWork'
import type { ChangeResources } from './useBrainstormSession'

/**
 * The `Record` type makes a new resource type a compile error until it has a label here.
 */
const resourceTypeLabels: Record<BrainstormResourceType, string> = {
  gitlab_project: 'Repo',
  jira_project: 'Board',
  confluence_doc: 'Doc',
  ticket: 'Ticket',
}

interface AttachedResourcesProps {
  resources: readonly BrainstormResource[]
  onResourcesChange: (change: ChangeResources) => void
}

export function AttachedResources({ resources, onResourcesChange }: AttachedResourcesProps) {
  const [removingId, setRemovingId] = useState<string>()
  const part = useFocusAfterWork<HTMLElement>(removingId !== undefined)

  // The row goes only after the back end has agreed; a rejection leaves the list as it was.
  // Passing a function rather than a filtered copy of `resources` leaves it to the parent to apply
  // the removal to its list of that moment.
  async function remove(removed: BrainstormResource) {
    setRemovingId(removed.id)
    await window.quartzMill.removeBrainstormResource(removed.id).then(
      () => onResourcesChange(all => all.filter(({ id }) => id !== removed.id)),
      () => {},
    )
    // Reached after a refused removal too, since the second handler above absorbs the rejection.
    setRemovingId(undefined)
  }

  return (
    <section ref={part} className="brainstorm-part">
      <header className="panel__head">
        <Heading line level={3} label="Attached" title="Context resources" />
      </header>
      {resources.length === 0 && (
        <EmptyState>
          Nothing attached yet. Use “Add context” in the composer to attach a repo, board, doc, or ticket.
        </EmptyState>
      )}
      <ul>
        {resources.map(resource => (
          <li key={resource.id} className="brainstorm-resource">
            <span className="muted small">{resourceTypeLabels[resource.resourceType]}</span>
            <span className="cut">{resource.label}</span>
            <IconButton
              small
              icon={X}
              label={`Remove ${resource.label}`}
              tooltip="Remove"
              busy={removingId === resource.id}
              onClick={() => void remove(resource)}
            />
          </li>
        ))}
      </ul>
    </section>
  )
}
