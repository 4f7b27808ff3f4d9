import { useState } from 'react'
import type { Bootstrap } from '../../../shared/workspaces/workspaces'
import { SpokenNews } from '../../foundation/components/SpokenNews'
import { useStateOf } from '../../foundation/useStateOf'

interface WorkspaceNewsProps {
  workspace: Bootstrap['activeWorkspace']
  switching: boolean
}

/** Says where one is after another workspace was chosen. Neither the start nor a new name is such a moment. */
export function WorkspaceNews({ workspace, switching }: WorkspaceNewsProps) {
  const [hasSwitched, setHasSwitched] = useState(false)
  const [name] = useStateOf(workspace.id, workspace.name)
  if (switching && !hasSwitched) setHasSwitched(true)
  return <SpokenNews text={hasSwitched && !switching ? `Workspace: ${name}` : undefined} />
}
