import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { Interceptions, isMatch, type Reply } from '../support/site/interceptions'
import { Refusal } from '../support/site/Refusal'
import { sendReply } from '../support/site/sendReply'
import type { AskedRequest, Cloud, CloudData, Routes } from './cloud'
import { connectionRoutes } from './connectionRoutes'
import { gitlabConnection, jiraConnections } from './connections'
import { refuse } from './refusals'
import { SetupStore } from './SetupStore'
import { setupRoutes } from './setupRoutes'
import { signInRoutes } from './signInRoutes'
import { speechRoutes } from './speechRoutes'

const ALL: Routes = { ...signInRoutes, ...connectionRoutes, ...speechRoutes, ...setupRoutes }
const TABLE = Object.entries(ALL).map(([line, answer]) => ({
  pattern: new RegExp(`^${line.replaceAll(/\{\w+\}/g, '[^/]+')}$`),
  answer,
}))

/** QuartzMill Cloud on this machine, with one account in it. Everything on the returned object may be changed. */
export async function startCloud(data: Partial<CloudData> = {}): Promise<Cloud> {
  const interceptions = new Interceptions<AskedRequest, Promise<Reply>>()
  const cloud: Cloud = {
    user: { id: 'account-1', email: 'priya@kestrelharbour.example', name: 'Priya Raman' },
    codeSeconds: 600,
    sessionSeconds: 30 * 86_400,
    leaseSeconds: 3600,
    pollSeconds: 1,
    connections: [],
    ...data,
    url: '',
    env: {},
    authorizations: new Map(),
    sessions: new Map(),
    devices: [],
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
    requests: [],
    asked: matcher => cloud.requests.filter(request => isMatch(matcher, request)),
    on: (matcher, reaction, times) => interceptions.add(matcher, reaction, times),
    hold: matcher => interceptions.hold(matcher),
    async stop() {
      const closed = new Promise(resolve => server.close(resolve))
      server.closeAllConnections()
      await closed
    },
  }

  async function answer(asked: AskedRequest): Promise<Reply> {
    try {
      const found = TABLE.find(({ pattern }) => pattern.test(`${asked.method} ${asked.path}`))
      if (!found) throw refuse(404, 'not_found', 'There is nothing at this address.')
      return await found.answer(cloud, asked)
    } catch (error) {
      if (error instanceof Refusal) return { status: error.status, body: error.body }
      return { status: 500, body: { error: { message: String(error) } } }
    }
  }

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname: path, searchParams } = new URL(request.url ?? '/', cloud.url)
    const { method = 'GET', headers } = request
    const body = await buffer(request)
    const asked = { method, path, query: Object.fromEntries(searchParams), headers, body }
    cloud.requests.push(asked)
    const reply = await interceptions.reply(asked, () => answer(asked))
    if (reply === 'break') response.destroy()
    else if (!response.destroyed) sendReply(response, reply)
  }

  const server = createServer((request, response) => void handle(request, response).catch(() => {}))
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(0, 'localhost', resolve)
  })
  cloud.url = `http://localhost:${(server.address() as AddressInfo).port}`
  cloud.env.QUARTZMILL_CLOUD_URL = cloud.url
  return cloud
}
