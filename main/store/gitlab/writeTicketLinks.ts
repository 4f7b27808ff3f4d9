import type { CommitTicketLink } from '../../../shared/gitlab/gitlabCommits'
import { writeAll } from '../database'

/** Stores links of commits or of merge requests. Both keep how sure they are as text. */
export function writeTicketLinks(
  upsert: string,
  links: readonly Pick<CommitTicketLink, 'confidence'>[],
): void {
  const now = new Date().toISOString()
  writeAll(
    upsert,
    links.map(({ confidence, ...link }) => ({
      ...link,
      confidence: confidence === undefined ? null : String(confidence),
      now,
    })),
  )
}
