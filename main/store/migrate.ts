import type { Database } from 'better-sqlite3'
import { initVectorIndex } from './assistant/vectorTable'
import { ensureConfluenceDocsFtsTable, ensureGitCommitsFtsTable, ensureTicketsFtsTable } from './fullText'
import { watchCodeChanges } from './gitlab/watchCodeChanges'
import { watchJiraChanges } from './jira/watchJiraChanges'
import { migrateBrainstorm } from './migrations/migrateBrainstorm'
import { migrateCloudConnections } from './migrations/migrateCloudConnections'
import { migrateCommitTimes } from './migrations/migrateCommitTimes'
import { migrateElevenLabsVoices } from './migrations/migrateElevenLabsVoices'
import { migrateGitLabReadings } from './migrations/migrateGitLabReadings'
import { migratePhase5 } from './migrations/migratePhase5'
import { migrateSetupSyncV2 } from './migrations/migrateSetupSyncV2'
import { migrateStandups } from './migrations/migrateStandups'
import { migrateStandupTranscription } from './migrations/migrateStandupTranscription'
import { migrateTeams } from './migrations/migrateTeams'
import { migrateTranscripts } from './migrations/migrateTranscripts'
import { migrateWorkspaces } from './migrations/migrateWorkspaces'
import { migrateWorkspaceTheme } from './migrations/migrateWorkspaceTheme'
import {
  CONVERSATION_TABLE,
  EMBEDDING_TABLE,
  PROPOSAL_TABLE,
  RISK_FLAG_TABLE,
} from './schema/assistantTables'
import { ATLASSIAN_TABLES } from './schema/atlassianTables'
import { CORE_TABLES } from './schema/coreTables'
import { GITLAB_TABLES } from './schema/gitlabTables'
import { indexTicketKeys, LATER_INDEXES } from './schema/laterIndexes'
import {
  addAgentMessageColumns,
  addBrainstormColumns,
  addLaterColumns,
  addProposalColumns,
  addRadarColumn,
} from './schema/upgrades'
import { closeInterruptedSyncs } from './sync/closeInterruptedSyncs'
import { primeWorkspaceContext } from './workspaces/workspaceContext'

/**
 * Every start runs all steps, in this order: a step creates only what is missing, so a file of any earlier version
 * arrives at the current layout, and an up-to-date one passes through unchanged. A new file walks through the
 * earlier layouts too.
 */
const steps: (string | ((database: Database) => void))[] = [
  CORE_TABLES,
  ATLASSIAN_TABLES,
  GITLAB_TABLES,
  ensureGitCommitsFtsTable,
  addLaterColumns,
  LATER_INDEXES,
  indexTicketKeys,
  ensureTicketsFtsTable,
  ensureConfluenceDocsFtsTable,
  migrateWorkspaces,
  migrateCloudConnections,
  migrateSetupSyncV2,
  migratePhase5,
  migrateStandups,
  migrateTeams,
  migrateElevenLabsVoices,
  migrateWorkspaceTheme,
  migrateBrainstorm,
  migrateTranscripts,
  migrateStandupTranscription,
  migrateCommitTimes,
  migrateGitLabReadings,
  addAgentMessageColumns,
  CONVERSATION_TABLE,
  addBrainstormColumns,
  PROPOSAL_TABLE,
  addProposalColumns,
  RISK_FLAG_TABLE,
  addRadarColumn,
  EMBEDDING_TABLE,
]

/** A step lands whole or not at all, and a second copy of the application waits for it. */
export function migrate(database: Database): void {
  for (const step of steps) {
    const run = database.transaction(() => {
      if (typeof step === 'string') database.exec(step)
      else step(database)
    })
    run.immediate()
  }
  initVectorIndex(database)
  watchCodeChanges(database)
  watchJiraChanges(database)
  primeWorkspaceContext(database)
  closeInterruptedSyncs(database)
}
