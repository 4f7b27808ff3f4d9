import { useContext, useMemo } from 'react'
import { AgentCitationsContext } from '../../foundation/text/AgentCitationsContext'
import { useSteadyCallback } from '../../foundation/useSteadyCallback'

/** Citations for a text in a dialog: the ticket or commit opens behind the dialog, so the dialog is closed first. */
export function useClosingCitations(onClose: () => void) {
  const { openTicketKey, openCommitSha, projectKeys } = useContext(AgentCitationsContext)
  const close = useSteadyCallback(onClose)
  return useMemo(() => {
    const closing = (open?: (cited: string) => void) =>
      open &&
      ((cited: string) => {
        close()
        open(cited)
      })
    return { openTicketKey: closing(openTicketKey), openCommitSha: closing(openCommitSha), projectKeys }
  }, [close, openTicketKey, openCommitSha, projectKeys])
}
