/*
 * Turns the stored transcripts of a standup run into Markdown notes through OpenRouter, and stores
 * them beside their sources as a transcript of kind `summary`. Writing picks the spoken segments,
 * builds the prompt, finds the model of the run's workspace, asks for the completion and saves the
 * reply. Writers and readers share a map of unfinished writes, so that a reader who comes too
 * early can wait instead of finding nothing.
 */
import type { StandupTranscript } from '../../shared/standups/transcripts'
import { type ChatMessage, createOpenRouterChatCompletion } from '../gateway/chat'
import { requireGatewayKey } from '../gateway/gatewayKey'
import { getStandupRun } from '../store/standups/standupRuns'
import { listTranscriptsForRun, saveTranscript } from '../store/standups/transcripts'
import { getTeam } from '../store/teams/teams'
import { getChosenModelId } from '../store/workspaces/preferences'
import { inWorkspace } from '../store/workspaces/workspaceContext'

const SYSTEM_PROMPT =
  "You write concise daily standup notes in Markdown from raw meeting transcripts. For EACH participant block, output a `## <exact name>` heading followed by a 1–3 sentence summary of what they said (work done, plans, blockers). If a 'Parking lot' block is present, add a final `## Discussion` heading summarizing the larger issues raised. Use ONLY the transcripts provided; if a participant's transcript is empty, write 'No update captured.' No preamble, no closing remarks."

const TOKENS_PER_SEGMENT = 300
const SPARE_TOKENS = 400

const NOT_READY = 'Connect OpenRouter and choose a model to generate standup notes.'

/** Notes that are being written, by run. */
const beingWritten = new Map<string, Promise<unknown>>()

/** Returns the run's notes. If its first notes are still being written, this waits for them. */
export async function getStandupNotes(runId: string): Promise<StandupTranscript | undefined> {
  const read = () => listTranscriptsForRun(runId).find(({ kind }) => kind === 'summary')
  const notes = read()
  if (notes) return notes
  // A failed write is reported to whoever started it. Here it only ends the wait, and the second
  // read then returns nothing.
  await beingWritten.get(runId)?.catch(() => {})
  return read()
}

/** Writes a run's notes, which replace earlier ones once they are complete. Returns nothing if nobody said anything. */
export async function synthesizeStandupNotes(runId: string): Promise<StandupTranscript | undefined> {
  const written = writeNotes(runId)
  // `writeNotes` hands back its promise at its first `await`, so the entry is set before other
  // code can run and ask for the notes.
  beingWritten.set(runId, written)
  try {
    return await written
  } finally {
    // A second write for the same run replaces the entry. The first one to finish must then leave
    // it alone, or readers would stop waiting for the later write.
    if (beingWritten.get(runId) === written) beingWritten.delete(runId)
  }
}

async function writeNotes(runId: string): Promise<StandupTranscript | undefined> {
  const segments = listTranscriptsForRun(runId).filter(({ kind }) => kind !== 'summary')
  const messages = buildNotesMessages(segments)
  // This comes before the model is looked up, so a run without speech returns nothing even where
  // no model is chosen.
  if (!messages) return undefined
  const workspaceId = workspaceOf(runId)
  const model = workspaceId && getChosenModelId(workspaceId)
  if (!model) throw new Error(NOT_READY)
  // The limit grows with the meeting: three participants and a parking lot get 300 * 4 + 400 =
  // 1600 tokens.
  const maxTokens = TOKENS_PER_SEGMENT * segments.length + SPARE_TOKENS
  // The notes are written with the gateway key of the run's own workspace: another client's may be shown by now.
  const { message } = await inWorkspace(workspaceId, async () =>
    createOpenRouterChatCompletion(await requireGatewayKey(NOT_READY), { model, messages, maxTokens }),
  )
  const text = message.content?.trim()
  // Throwing before the save keeps a blank reply from replacing earlier notes.
  if (!text) throw new Error('OpenRouter returned empty standup notes.')
  const completedAt = new Date().toISOString()
  return saveTranscript({
    standupRunId: runId,
    kind: 'summary',
    text,
    provider: 'openrouter',
    model,
    completedAt,
  })
}

function buildNotesMessages(segments: readonly StandupTranscript[]): ChatMessage[] | undefined {
  const participants = segments.filter(({ kind }) => kind === 'participant')
  const parkingLot = segments.find(({ kind, text }) => kind === 'parking_lot' && text.trim())
  if (!parkingLot && !participants.some(({ text }) => text.trim())) return undefined
  // Silent participants keep their block as long as anybody spoke, since the prompt wants a
  // heading for each one.
  const blocks = participants.map(
    ({ displayName, text }) =>
      `### ${displayName || 'Participant'}\n${text.trim() || '(no speech captured)'}`,
  )
  if (parkingLot) blocks.push(`### Parking lot\n${parkingLot.text.trim()}`)
  return [
    { role: 'system', content: SYSTEM_PROMPT },
    { role: 'user', content: blocks.join('\n\n') },
  ]
}

function workspaceOf(runId: string): string | undefined {
  const run = getStandupRun(runId)
  return run && getTeam(run.teamId)?.quartzmillWorkspaceId
}
