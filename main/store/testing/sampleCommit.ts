import type { GitCommitRecord } from '../gitlab/commitRecords'
import { gitCommitId, gitlabProjectId } from '../gitlab/recordIds'

/** For tests: a commit of connection "g", of its project 1, made on that day of March. */
export function sampleCommit(number: number, changes: Partial<GitCommitRecord> = {}): GitCommitRecord {
  const sha = number.toString(16).padStart(40, 'a')
  return {
    id: gitCommitId('g', '1', sha),
    projectId: gitlabProjectId('g', '1'),
    sha,
    shortSha: sha.slice(-8),
    title: `Commit ${number}`,
    message: `Commit ${number}\n\nWith a text below its title.`,
    authorName: 'Ada',
    authorEmail: 'ada@team.example',
    committedAt: `2025-03-${String(number).padStart(2, '0')}T09:00:00.000Z`,
    webUrl: `https://git.example/team/pay/-/commit/${sha}`,
    ...changes,
  }
}
