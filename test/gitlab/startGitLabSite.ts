import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'

export interface GitLabSite {
  url: string
  accessToken: string
  stop(): void
}

/** A stand-in GitLab that knows whose token it is shown, and nothing else yet. */
export async function startGitLabSite(owner: { name: string; email: string }): Promise<GitLabSite> {
  const accessToken = 'glpat-demo-token'
  const server = createServer((request, response) => {
    const known = request.headers['private-token'] === accessToken
    const found = request.url === '/api/v4/user'
    response.writeHead(known ? (found ? 200 : 404) : 401, { 'content-type': 'application/json' })
    const user = { id: 1, username: owner.email.split('@')[0], ...owner }
    response.end(JSON.stringify(known && found ? user : { message: 'Not found or not allowed' }))
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    accessToken,
    stop: () => server.close(),
  }
}
