import { type TeamBrief, teamBriefSchema } from '../../../shared/insights/teamActivity'
import { statement } from '../database'

const UPSERT_BRIEF = `
  INSERT INTO team_briefs (team_id, generated_at, briefs_json)
  SELECT id, @generatedAt, @members FROM teams WHERE id = @teamId
  ON CONFLICT (team_id) DO UPDATE SET generated_at = excluded.generated_at, briefs_json = excluded.briefs_json`

/**
 * Keeps the newest brief of a team in place of the one before. For a team that went with its workspace meanwhile, it
 * keeps none.
 */
export function saveTeamBrief({ teamId, generatedAt, members }: TeamBrief): void {
  statement(UPSERT_BRIEF).run({ teamId, generatedAt, members: JSON.stringify(members) })
}

/** The newest brief, or nothing when it can't be read: the next one takes its place. */
export function getTeamBrief(teamId: string): TeamBrief | undefined {
  const row = statement<{ generatedAt: string; members: string }>(`
    SELECT generated_at AS generatedAt, briefs_json AS members FROM team_briefs WHERE team_id = ?`).get(
    teamId,
  )
  if (!row) return undefined
  try {
    return teamBriefSchema.parse({ ...row, teamId, members: JSON.parse(row.members) })
  } catch {
    return undefined
  }
}
