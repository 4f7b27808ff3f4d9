import { analyticsRequests } from './analytics'
import { assistantEvents, assistantRequests } from './assistant'
import { brainstormRequests } from './brainstorm'
import { cloudRequests } from './cloudAccount'
import { confluenceRequests } from './confluence'
import { connectionRequests } from './connections'
import { gitlabEvents, gitlabRequests } from './gitlab'
import { insightRequests } from './insights'
import { jiraEvents, jiraRequests } from './jira'
import { longTaskEvents } from './longTasks'
import { mediaRequests } from './media'
import type { BridgeMethods, WorkspaceBridge } from './request'
import { speechRequests } from './speech'
import { standupRunRequests } from './standupRuns'
import { syncEvents, syncRequests } from './sync'
import { teamRequests } from './teams'
import { transcriptionEvents, transcriptionRequests } from './transcription'
import { workspaceRequests } from './workspaces'

/** Everything the page can ask of the back end, one entry a channel. */
export const requests = {
  ...workspaceRequests,
  ...connectionRequests,
  ...syncRequests,
  ...jiraRequests,
  ...confluenceRequests,
  ...teamRequests,
  ...standupRunRequests,
  ...cloudRequests,
  ...gitlabRequests,
  ...speechRequests,
  ...transcriptionRequests,
  ...mediaRequests,
  ...analyticsRequests,
  ...insightRequests,
  ...assistantRequests,
  ...brainstormRequests,
}

/** Everything the back end tells the page unasked. */
export const events = {
  ...syncEvents,
  ...longTaskEvents,
  ...jiraEvents,
  ...gitlabEvents,
  ...transcriptionEvents,
  ...assistantEvents,
}

export type QuartzMillBridge = WorkspaceBridge<BridgeMethods<typeof requests, typeof events>>
