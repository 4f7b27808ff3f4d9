import { OngoingWork } from '../foundation/OngoingWork'

/** Transcripts that are still being written although their meeting is over, by run. None of them fails. */
export const endingTranscripts = new OngoingWork<unknown>()

/** The notes that follow such a transcript by themselves, by run. None of them fails. */
export const endingNotes = new OngoingWork<unknown>()
