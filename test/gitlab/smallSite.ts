import type { GitLabData } from './siteData'

/** A site with the least in it: one account, and one project whose repository is still empty. */
export function smallSite(): GitLabData {
  return {
    users: [
      { id: 7, username: 'robin', name: 'Robin Ferrer', email: 'robin@example.com', token: 'glpat-robin' },
    ],
    projects: [
      {
        id: 41,
        path: 'quartz/shop',
        name: 'Shop',
        defaultBranch: 'main',
        visibility: 'private',
        mergeRequests: [],
        lastActivityAt: '2026-01-01T09:00:00.000Z',
      },
    ],
  }
}
