/*
 * Joins the tables of the separate areas into one of requests and one of events, from which the
 * type of the page's bridge follows. The tables are spread into a single object, so their keys
 * must differ: of two equal keys the later table's entry would silently replace the earlier one.
 */
import { assistantEvents, assistantRequests } from './assistant/assistant'
import { brainstormRequests } from './assistant/brainstorm'
import { cloudRequests } from './cloud/cloudAccount'
import { confluenceRequests } from './confluence/confluence'
import { connectionRequests } from './connections/connections'
import { gitlabEvents, gitlabRequests } from './gitlab/gitlab'
import { analyticsRequests } from './insights/analytics'
import { insightRequests } from './insights/insights'
import { jiraEvents, jiraRequests } from './jira/jira'
import type { BridgeMethods, WorkspaceBridge } from './request'
import { mediaRequests } from './standups/media'
import { speechRequests } from './standups/speech'
import { standupRunRequests } from './standups/standupRuns'
import { transcriptionEvents, transcriptionRequests } from './standups/transcription'
import { longTaskEvents } from './sync/longTasks'
import { syncEvents, syncRequests } from './sync/sync'
import { teamRequests } from './teams/teams'
import { workspaceRequests } from './workspaces/workspaces'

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

/**
 * Derived from the tables by type alone, so it adds nothing at run time. A new entry belongs in
 * its area's table, and a new table must be spread above to count here.
 */
export type QuartzMillBridge = WorkspaceBridge<BridgeMethods<typeof requests, typeof events>>
