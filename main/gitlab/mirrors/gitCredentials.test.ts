/*
 * Runs git through runGitWithAccess against test servers, to check where its password script lies
 * and whose prompts it answers. The first test halts the clone midway, because the script exists
 * only while git runs. The second reads the password from what git sent to the proxy.
 */
import { access, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { dataFolder } from '../../../platform'
import { serveReplies } from '../../../test/support/serveReplies'
import { openTestStore } from '../../store/testing/openTestStore'
import { connectTestGitLab } from '../testing'
import { runGitWithAccess } from './gitCredentials'

vi.mock('node:fs/promises', { spy: true })
afterEach(() => vi.unstubAllEnvs())

test('signs in where no program may start from the folder for temporary files', async () => {
  openTestStore()
  const { site, access: token } = await connectTestGitLab()
  // Only the first check fails, so writeProgram gives false for the temporary folder and the
  // script is written again, to the data folder.
  vi.mocked(access).mockRejectedValueOnce(new Error('EACCES: permission denied'))
  const scriptsIn = async (folder: string) =>
    (await readdir(folder)).filter(name => name.startsWith('quartzmill-askpass-'))
  const held = site.hold(/git-upload-pack|info/)
  const address = `${site.url}/quartz/shop.git`.replace('//', '//oauth2@')
  const cloned = runGitWithAccess(token, ['clone', '--mirror', address, join(dataFolder(), 'clone')], {})
  await held.arrived
  expect(await scriptsIn(dataFolder())).toHaveLength(1)
  held.release()
  await cloned
  expect(await scriptsIn(dataFolder())).toEqual([])
})

test('a proxy that wants a password is not given the token', async () => {
  const wanted = { status: 407, headers: { 'proxy-authenticate': 'Basic realm="proxy"' } }
  const { url, asked } = await serveReplies([wanted, wanted])
  vi.stubEnv('http_proxy', url.replace('//', '//ada@'))
  const address = 'http://oauth2@gitlab.example/quartz/shop.git'
  await expect(runGitWithAccess('glpat-secret', ['ls-remote', address], {})).rejects.toThrow()
  const [, shown = ''] = asked.at(-1)!.headers['proxy-authorization']!.split(' ')
  // The prompt for ada lacks `//oauth2@`, so the script prints nothing and git sends an empty
  // password after the colon.
  expect(Buffer.from(shown, 'base64').toString()).toBe('ada:')
})
