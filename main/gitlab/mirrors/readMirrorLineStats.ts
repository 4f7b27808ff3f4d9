import type { LineStats } from '../../store/gitlab/gitCommits'
import { runGit } from './runGit'

/** How many commits may be named on one command line without trouble on any system. */
const SHAS_AT_ONCE = 500

/** The line counts of those commits that the mirror has. A binary file has no lines. */
export async function readMirrorLineStats(
  mirrorPath: string,
  shas: readonly string[],
): Promise<Map<string, LineStats>> {
  const stats = new Map<string, LineStats>()
  const names = shas.filter(sha => /^[0-9a-f]+$/.test(sha))
  for (let start = 0; start < names.length; start += SHAS_AT_ONCE) {
    const asked = names.slice(start, start + SHAS_AT_ONCE)
    const onlyThese = ['--no-walk=unsorted', '--ignore-missing', ...asked]
    const withLineCounts = ['--format=%x1e%H', '--numstat', '-m', '--first-parent']
    const log = await runGit(['log', ...onlyThese, ...withLineCounts, '--'], { repository: mirrorPath })
    for (const record of log.toString().split('\x1e').slice(1)) {
      const [sha = '', ...lines] = record.split('\n')
      stats.set(sha, sumNumstat(lines))
    }
  }
  return stats
}

function sumNumstat(lines: readonly string[]): LineStats {
  let linesAdded = 0
  let linesDeleted = 0
  for (const line of lines) {
    const [, added, deleted] = /^(\d+)\t(\d+)\t/.exec(line) ?? []
    linesAdded += Number(added ?? 0)
    linesDeleted += Number(deleted ?? 0)
  }
  return { linesAdded, linesDeleted, linesTotal: linesAdded + linesDeleted }
}
