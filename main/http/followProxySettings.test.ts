/*
 * Checks which requests go through a proxy once the settings are followed. The proxy here notes
 * each CONNECT and refuses it, so nothing is sent on to the named host, and the notes show which
 * hosts were asked for.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { getGlobalDispatcher, request } from 'undici'
import { expect, onTestFinished, test } from 'vitest'
import { serveReplies } from '../../test/support/serveReplies'
import { followProxySettings } from './followProxySettings'

test("asks through the company's proxy, but not for this machine", async () => {
  const asked: (string | undefined)[] = []
  const proxy = createServer().on('connect', ({ url }, socket) => {
    asked.push(url)
    socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
  })
  onTestFinished(() => void proxy.close())
  await once(proxy.listen(0, '127.0.0.1'), 'listening')
  const HTTPS_PROXY = `127.0.0.1:${(proxy.address() as AddressInfo).port}`
  const direct = getGlobalDispatcher()
  // With `*` in NO_PROXY no host is left for the proxy, so the dispatcher stays the very same
  // object.
  followProxySettings({ HTTPS_PROXY, NO_PROXY: '*' })
  expect(getGlobalDispatcher()).toBe(direct)
  followProxySettings({ HTTPS_PROXY })

  await expect(request('https://team.example/rest/api/3/myself')).rejects.toThrow()
  const { url } = await serveReplies([{ body: 'here' }])
  expect(await (await request(url)).body.text()).toBe('here')
  expect(asked).toEqual(['team.example:443'])
})
