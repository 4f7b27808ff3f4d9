/*
 * Starts a local server that plays the cloud and returns its state as one object. Route lines from
 * four tables become patterns, and each request goes to the first that fits, together with that
 * state. Tests steer later answers by changing the object.
 */
import { DAY_MS } from '../../shared/dayMs'
import type { Reply } from '../support/site/interceptions'
import { serveSite } from '../support/site/serveSite'
import type { AskedRequest, Cloud, CloudData, Routes } from './cloud'
import { connectionRoutes } from './connectionRoutes'
import { gitlabConnection, jiraConnections } from './connections'
import { refuse } from './refusals'
import { SetupStore } from './SetupStore'
import { setupRoutes } from './setupRoutes'
import { signInRoutes } from './signInRoutes'
import { speechRoutes } from './speechRoutes'

const ALL: Routes = { ...signInRoutes, ...connectionRoutes, ...speechRoutes, ...setupRoutes }
/**
 * A placeholder stands for one path segment: "{id}" becomes "[^/]+", which does not reach past a
 * slash. The anchors make the whole line of method and path fit.
 */
const TABLE = Object.entries(ALL).map(([line, answer]) => ({
  pattern: new RegExp(`^${line.replaceAll(/\{\w+\}/g, '[^/]+')}$`),
  answer,
}))

/** QuartzMill Cloud on this machine, with one account in it. Everything on the returned object may be changed. */
export async function startCloud(data: Partial<CloudData> = {}): Promise<Cloud> {
  const service = { note: (received: AskedRequest) => received, answer }
  // What the caller passes replaces the defaults above it. The fields after it start empty for
  // each cloud, whatever was passed.
  const cloud: Cloud = await serveSite<Cloud, AskedRequest, Promise<Reply>>(service, {
    user: { id: 'account-1', email: 'priya@kestrelharbour.example', name: 'Priya Raman' },
    codeSeconds: 600,
    sessionSeconds: (30 * DAY_MS) / 1000,
    leaseSeconds: 3600,
    pollSeconds: 1,
    connections: [],
    ...data,
    env: {},
    authorizations: new Map(),
    sessions: new Map(),
    devices: [],
    paid: new Map(),
    setup: new SetupStore(),
    connectJira(workspaceId, site) {
      const connected = jiraConnections(workspaceId, site)
      cloud.connections.push(...connected)
      return connected
    },
    connectGitLab(workspaceId, site) {
      const connected = gitlabConnection(workspaceId, site)
      cloud.connections.push(connected)
      return connected
    },
  })

  async function answer(asked: AskedRequest): Promise<Reply> {
    // The first fit wins, so the order in which the tables are spread decides between two patterns
    // that both match.
    const found = TABLE.find(({ pattern }) => pattern.test(`${asked.method} ${asked.path}`))
    if (!found) throw refuse(404, 'not_found', 'There is nothing at this address.')
    return found.answer(cloud, asked)
  }

  // The address is known only once the server runs, so it is added afterwards.
  cloud.env.QUARTZMILL_CLOUD_URL = cloud.url
  return cloud
}
