import { useState } from 'react'
import type { CloudSetupSyncStatus } from '../../shared/cloud/cloudSetupSync'
import { Button } from '../foundation/components/Button'
import { Field } from '../foundation/components/Field'
import { Select } from '../foundation/controls/select/Select'

interface SetupAdoptionProps {
  /** The account's workspaces that aren't on this computer. */
  available: CloudSetupSyncStatus['availableWorkspaces']
  /** The account has no workspace yet, so to create one is the main thing to do on this tab. */
  isFirst: boolean
  syncing: boolean
  onCreate: () => void
  onMatch: (cloudWorkspaceId: string) => void
}

/** How a workspace that is on this computer alone joins the account. */
export function SetupAdoption({ available, isFirst, syncing, onCreate, onMatch }: SetupAdoptionProps) {
  const [chosen, setChosen] = useState('')
  return (
    <>
      <div className="settings-actions">
        <Button look={isFirst ? 'primary' : undefined} busy={syncing} onClick={onCreate}>
          Create cloud setup for this workspace
        </Button>
      </div>
      {available.length > 0 && (
        <div className="setup-sync__match">
          <Field label="Or match an existing cloud workspace">
            <Select
              value={chosen}
              options={[
                { value: '', label: 'Choose a workspace…' },
                ...available.map(({ id, name }) => ({ value: id, label: name })),
              ]}
              onChange={setChosen}
            />
          </Field>
          <Button disabled={!chosen || syncing} onClick={() => onMatch(chosen)}>
            Match this workspace
          </Button>
        </div>
      )}
    </>
  )
}
