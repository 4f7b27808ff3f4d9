import { useState } from 'react'
import type { Bootstrap } from '../../../shared/workspaces/workspaces'
import { SpokenNews } from '../../foundation/components/SpokenNews'
import { useStateOf } from '../../foundation/useStateOf'

interface WorkspaceNewsProps {
  workspace: Bootstrap['activeWorkspace']
  switching: boolean
}

/** Says which workspace is shown after a switch, but neither at the start nor when a workspace is renamed. */
export function WorkspaceNews({ workspace, switching }: WorkspaceNewsProps) {
  const [hasSwitched, setHasSwitched] = useState(false)
  const [name] = useStateOf(workspace.id, workspace.name)
  if (switching && !hasSwitched) setHasSwitched(true)
  return <SpokenNews text={hasSwitched && !switching ? `Workspace: ${name}` : undefined} />
}
