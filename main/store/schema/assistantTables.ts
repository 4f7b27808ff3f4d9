/**
 * Holds the SQL for conversations, proposals, risk flags and embeddings, each a text with a table
 * and its index that can be run again without touching what exists. Workspaces and targets are
 * referred to by plain ids without foreign keys, so deleting one leaves its rows here. The key of
 * an embedding leaves out the model, so a chunk has one vector at a time, whichever model made it.
 */
export const CONVERSATION_TABLE = `
  CREATE TABLE IF NOT EXISTS agent_conversations (
    id TEXT PRIMARY KEY,
    quartzmill_workspace_id TEXT NOT NULL,
    title TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS agent_conversations_workspace_idx
    ON agent_conversations (quartzmill_workspace_id, updated_at);
`

/**
 * A proposal inserted without a state is `pending`. The index gives a workspace's proposals of one
 * state in the order of their creation.
 */
export const PROPOSAL_TABLE = `
  CREATE TABLE IF NOT EXISTS agent_proposals (
    id TEXT PRIMARY KEY,
    quartzmill_workspace_id TEXT NOT NULL,
    kind TEXT NOT NULL,
    target_id TEXT,
    target_label TEXT,
    title TEXT,
    content_markdown TEXT NOT NULL,
    rationale TEXT,
    space_key TEXT,
    state TEXT NOT NULL DEFAULT 'pending',
    provenance TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    resolved_at TEXT
  );
  CREATE INDEX IF NOT EXISTS agent_proposals_workspace_state_idx
    ON agent_proposals (quartzmill_workspace_id, state, created_at);
`

/**
 * A workspace has at most one flag for a `dedupe_key`, whatever its state: a flag that is no
 * longer open still occupies its key. Two workspaces may use the same key.
 */
export const RISK_FLAG_TABLE = `
  CREATE TABLE IF NOT EXISTS risk_flags (
    id TEXT PRIMARY KEY,
    quartzmill_workspace_id TEXT NOT NULL,
    kind TEXT NOT NULL,
    target_id TEXT,
    title TEXT NOT NULL,
    evidence_json TEXT NOT NULL,
    computed_at TEXT NOT NULL,
    state TEXT NOT NULL DEFAULT 'open',
    snoozed_until TEXT,
    dedupe_key TEXT NOT NULL,
    UNIQUE (quartzmill_workspace_id, dedupe_key)
  );
  CREATE INDEX IF NOT EXISTS risk_flags_workspace_state_idx
    ON risk_flags (quartzmill_workspace_id, state, computed_at);
`

/** The implicit row id of an embedding is its key in the vector table. */
export const EMBEDDING_TABLE = `
  CREATE TABLE IF NOT EXISTS embeddings (
    entity_type TEXT NOT NULL,
    entity_id TEXT NOT NULL,
    chunk_index INTEGER NOT NULL,
    model TEXT NOT NULL,
    text_hash TEXT NOT NULL,
    vector BLOB NOT NULL,
    updated_at TEXT NOT NULL,
    PRIMARY KEY (entity_type, entity_id, chunk_index)
  );
  CREATE INDEX IF NOT EXISTS embeddings_entity_idx ON embeddings (entity_type, entity_id);
`
