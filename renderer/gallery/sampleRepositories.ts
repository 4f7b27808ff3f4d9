/*
 * Answers the requests of the code view from memory, with repositories, commits, a file tree and
 * file contents. Commits are generated from their index, so the same request gives the same list
 * each time and a long list costs no hand-written data. The answers are fixed: repairing or
 * removing commits does not alter what later calls return.
 */
import type { QuartzMillBridge } from '../../shared/contract'
import type { GitCommit } from '../../shared/gitlab/gitlabCommits'
import type { GitLabProject } from '../../shared/gitlab/gitlabProjects'
import { sampleCommit, sampleDiff } from './sampleCommits'

const MEGABYTE = 1024 * 1024
const HOUR = 3_600_000

/**
 * Path, size in bytes and the fields that differ from the defaults below. Together they cover each
 * mirror state in use, a very long name and a size of 0.
 */
const repositories: [path: string, size: number, fields?: Partial<GitLabProject>][] = [
  ['northgate/payments/ledger', 212 * MEGABYTE, { selected: true, mirrorStatus: 'ready' }],
  ['northgate/payments/refund-worker', 18 * MEGABYTE, { selected: true, mirrorStatus: 'ready' }],
  ['northgate/payments/merchant-portal', 640 * MEGABYTE, { selected: true, mirrorStatus: 'cloning' }],
  [
    'northgate/payments/settlement-reports-for-card-networks-and-acquirers',
    1.4 * MEGABYTE,
    {
      selected: true,
      mirrorStatus: 'error',
      mirrorError:
        'remote: The project you were looking for could not be found.\nfatal: repository not found',
    },
  ],
  ['northgate/platform/deploy', 940 * 1024, {}],
  ['northgate/platform/runbooks', 0, {}],
  ['northgate/web/site', 96 * MEGABYTE, { selected: true }],
]

/**
 * The name is what follows the last slash, so 'northgate/web/site' becomes 'site'. The extra
 * fields come last to override the mirror status 'none'.
 */
export const sampleProjects: GitLabProject[] = repositories.map(([path, repositorySizeBytes, fields]) => ({
  id: path,
  source: { providerId: 'gitlab', externalId: path, url: `https://gitlab.example/${path}` },
  pathWithNamespace: path,
  name: path.slice(path.lastIndexOf('/') + 1),
  webUrl: `https://gitlab.example/${path}`,
  defaultBranch: 'main',
  mirrorStatus: 'none',
  repositorySizeBytes,
  ...fields,
}))

const people = [
  'Ines Carvalho',
  'Tomasz Wrona',
  'Priya Raghunathan',
  'Oluwaseun Adebayo-Whitmore',
  'Mei-Ling Tan',
]
const titles = [
  sampleCommit.title,
  'PAY-1479 Read card tokens from the new vault region',
  'Merge branch "fix/settlement-holidays" into "main"',
  'PAY-1476 Keep the last row of a batch that ends on a bank holiday, and say so in the log',
  'Round half-even in the fee calculator',
  'PAY-1468 Split the reconciliation job by currency',
]

export function sampleCommits(count: number): GitCommit[] {
  return Array.from({ length: count }, (_, index) => {
    // Subtracting a multiple of the index makes every sha distinct: index 0 starts with 9f31c07b,
    // index 1 with 9f31a18c. Even 2000 commits take off less than 16 million, so the number keeps
    // its eight hex digits, and the filler brings it to 40 characters.
    const sha = (0x9f31c07b - index * 7919).toString(16).padEnd(40, '3a1c5e')
    const title = titles[index % titles.length]!
    // Titles, authors and projects repeat at different lengths (6, 5 and 3), which mixes them.
    // Each commit is 1.7 hours older than the one before, so index 1 falls at 12:30 and the list
    // runs from new to old.
    return {
      ...sampleCommit,
      id: sha,
      sha,
      shortSha: sha.slice(0, 8),
      projectId: sampleProjects[index % 3]!.id,
      title,
      message: title,
      authorName: people[index % people.length]!,
      committedAt: new Date(Date.parse(sampleCommit.committedAt) - index * 1.7 * HOUR).toISOString(),
    }
  })
}

/**
 * A name with a dot counts as a file, any other as a folder.
 */
const entries = ['docs', 'src', 'test', '.gitlab-ci.yml', 'package.json', 'README.md'].map(name => ({
  id: name,
  name,
  path: name,
  type: name.includes('.') ? ('blob' as const) : ('tree' as const),
}))

/** What the code view asks the back end. */
export const repositoryBridge: Partial<QuartzMillBridge> = {
  listGitLabCommitAuthors: async () => people,
  listGitLabCommits: async () => sampleCommits(2000),
  // Matches part of the sha or the title in any case. 'pay-1482' finds every sixth commit, 50 of
  // 300, and an empty query finds them all.
  searchGitLabCommits: async query =>
    sampleCommits(300).filter(({ title, sha }) =>
      `${sha} ${title}`.toLowerCase().includes(query.toLowerCase()),
    ),
  listGitLabCommitsForTicket: async () => sampleCommits(3),
  linkGitLabCommitTicket: async () => [],
  getGitLabCommitDiff: async () => sampleDiff,
  getGitLabIncompleteCommitsStats: async () => ({ count: 1250 }),
  // The parts must add up to the 1250 reported above: 1200 repaired and 50 remaining.
  repairGitLabIncompleteCommits: async () => ({
    incompleteBefore: 1250,
    repaired: 1200,
    removed: 0,
    remaining: 50,
  }),
  removeGitLabIncompleteCommits: async () => ({ removed: 1250, remaining: 0 }),
  onLongTaskProgress: () => () => {},
  listGitLabBranches: async () => [{ name: 'main', default: true }, { name: 'fix/settlement-holidays' }],
  // Inside a folder there are only the three files, so opening 'src' gives 'src/package.json' and
  // the tree ends at the second level.
  listGitLabRepositoryTree: async ({ path }) =>
    path ? entries.slice(3).map(entry => ({ ...entry, path: `${path}/${entry.name}` })) : entries,
  // Strips one diff marker from each line and repeats the patch to get a file of some 630 lines,
  // long enough to scroll. Removed lines and hunk headers stay in the text.
  getGitLabRepositoryFile: async ({ path, ref }) => ({
    path,
    ref,
    encoding: 'text',
    content: sampleDiff[0]!.diff.replaceAll(/^[+ -]/gm, '').repeat(30),
  }),
}
