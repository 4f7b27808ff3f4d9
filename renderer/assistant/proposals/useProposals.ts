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
  // A proposed description follows its ticket, so it is read again when the tickets change.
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
  const here = useIsShown()

  const empty = proposals.length === 0
  const handOn = useEffectEvent(onNews)
  useEffect(() => {
    if (!empty || !news) return
    handOn(news)
    setNews(undefined)
  }, [empty, news])

  /** What went well stays busy until it has left the list. */
  async function resolve(
    id: string,
    fallback: string,
    request: () => Promise<{ proposal: AgentProposal; text?: string }>,
  ) {
    const tell = (told: ProposalNews) => (here.current ? setNews : onNews)(told)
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
      // It may have arrived all the same, which it says from now on.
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

/** The assistant goes on with its answer once a tool has stored what it proposes. */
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
