import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import type { AgentProposal } from '../../../shared/assistant/proposals'
import { failureText } from '../../foundation/failureText'
import { useIsShown } from '../../foundation/useIsShown'
import { useNewestReply } from '../../foundation/useNewestReply'
import type { ProposalsQueueProps } from './ProposalsQueue'

export interface ProposalNews {
  kind: 'info' | 'error'
  text: string
}

export function useProposals({ tickets, onProposalResolved, onNews }: ProposalsQueueProps) {
  const [round, setRound] = useState(0)
  // The back end fits a proposed description to its ticket, so proposals are also read again when the tickets change.
  const question = useMemo(() => ({ round, tickets }), [round, tickets])
  const listed = useNewestReply(question, () => window.quartzMill.listAgentProposals(), { keepLast: true })
  const proposals = useMemo(() => {
    const shown = new Set(tickets.map(({ id }) => id))
    return (listed ?? []).filter(
      ({ state, targetId }) => state === 'pending' && (!targetId || shown.has(targetId)),
    )
  }, [listed, tickets])

  useEffect(() => followProposing(() => setRound(count => count + 1)), [])

  const [busyIds, setBusyIds] = useState<ReadonlySet<string>>(new Set())
  const [news, setNews] = useState<ProposalNews>()
  const isShown = useIsShown()

  const empty = proposals.length === 0
  const handNewsOn = useEffectEvent(onNews)
  useEffect(() => {
    if (!empty || !news) return
    handNewsOn(news)
    setNews(undefined)
  }, [empty, news])

  /** Applies or dismisses a proposal. One that is resolved stays busy, since it is still listed for a moment. */
  async function resolve(
    id: string,
    fallback: string,
    request: () => Promise<{ proposal: AgentProposal; text?: string }>,
  ) {
    const tell = (told: ProposalNews) => (isShown.current ? setNews : onNews)(told)
    setBusyIds(ids => new Set(ids).add(id))
    setNews(undefined)
    try {
      const { proposal, text } = await request()
      if (text) tell({ kind: 'info', text })
      onProposalResolved(proposal)
      setRound(count => count + 1)
    } catch (error) {
      tell({ kind: 'error', text: failureText(error, fallback) })
      setBusyIds(ids => new Set([...ids].filter(other => other !== id)))
      // The proposal may have been applied all the same. Read again, it warns of that.
      setRound(count => count + 1)
    }
  }

  return {
    proposals,
    busyIds,
    news,
    apply: (id: string) =>
      resolve(id, 'Unable to apply proposal.', async () => {
        const { proposal, detail = 'Proposal applied.' } = await window.quartzMill.applyAgentProposal(id)
        return { proposal, text: detail }
      }),
    dismiss: (id: string) =>
      resolve(id, 'Unable to dismiss proposal.', async () => ({
        proposal: await window.quartzMill.dismissAgentProposal(id),
      })),
  }
}

/**
 * Calls back after each tool that proposes something. Progress tells when a tool begins, not when it ends: the
 * proposal is stored by the time that anything else is told.
 */
function followProposing(onProposed: () => void): () => void {
  let proposing = false
  return window.quartzMill.onAgentTurnProgress(({ progress }) => {
    if (progress.kind === 'tool') proposing ||= progress.toolName.startsWith('propose_')
    else if (proposing) {
      proposing = false
      onProposed()
    }
  })
}
