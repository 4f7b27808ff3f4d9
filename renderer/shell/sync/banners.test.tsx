/*
 * Renders both sync banners into a detached element and checks the texts that a user would read.
 * Each row of the table pairs a banner with the texts it must contain, from no progress at all to
 * a full report. The rows share two base records and add only the fields that their case is about.
 */
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { expect, test } from 'vitest'
import { GitLabSyncProgressBanner } from './GitLabSyncProgressBanner'
import { SyncProgressBanner } from './SyncProgressBanner'

const onCancel = () => {}
/**
 * `as const` keeps `phase` a literal, which the type of the progress asks for. The count of 1300
 * lies between the totals used below: under 5000 the estimate is shown, over 1200 it is dropped.
 */
const jira = { phase: 'tickets', message: 'Reading PAY', pagesSynced: 4, ticketsSynced: 1300 } as const
const gitlab = {
  phase: 'commits',
  message: 'Reading commits',
  projectsSynced: 1,
  commitsSynced: 2400,
  linksCreated: 3,
} as const

test.each([
  {
    banner: <SyncProgressBanner onCancel={onCancel} />,
    texts: ['Syncing Jira & Confluence', 'Starting sync…', '0%', 'Projects', '0 tasks · 0 pages loaded'],
  },
  {
    banner: (
      <SyncProgressBanner
        onCancel={onCancel}
        progress={{
          ...jira,
          ticketsTotal: 5000,
          stepIndex: 3,
          stepTotal: 9,
          projectIndex: 1,
          projectTotal: 2,
          projectKey: 'PAY',
          percent: 42,
        }}
      />
    ),
    texts: ['42%', 'Tasks', 'Step 3 of 9', 'Project 1 of 2 (PAY)', '1,300 / ~5,000 tasks · 4 pages'],
  },
  {
    banner: (
      <SyncProgressBanner onCancel={onCancel} progress={{ ...jira, ticketsTotal: 0, projectKey: 'PAY' }} />
    ),
    texts: ['PAY', '1,300 tasks · 4 pages loaded'],
  },
  {
    banner: <SyncProgressBanner onCancel={onCancel} progress={{ ...jira, ticketsTotal: 1200 }} />,
    texts: ['1,300 tasks · 4 pages loaded'],
  },
  {
    banner: <GitLabSyncProgressBanner onCancel={onCancel} />,
    texts: ['Starting GitLab sync…', '0 commits · 0 projects · 0 Jira links'],
  },
  {
    banner: <GitLabSyncProgressBanner onCancel={onCancel} progress={{ ...gitlab, percent: 33.6 }} />,
    texts: ['Reading commits', '34%', '2,400 commits · 1 projects · 3 Jira links'],
  },
])('the banner of a sync says $texts', ({ banner, texts }) => {
  const place = document.createElement('div')
  const root = createRoot(place)
  // Without `flushSync` React would render later, and the query on the next line would find an
  // empty element.
  flushSync(() => root.render(banner))
  const shown = [...place.querySelectorAll('p, span')].map(element => element.textContent)
  // Order and further texts don't matter, but each expected text must be the whole content of one
  // `p` or `span`.
  expect(shown).toEqual(expect.arrayContaining(texts))
  root.unmount()
})
