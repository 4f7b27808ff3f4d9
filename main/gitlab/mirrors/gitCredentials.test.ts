import { access, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { dataFolder } from '../../../platform'
import { openTestStore } from '../../store/testing/openTestStore'
import { connectTestGitLab } from '../testing'
import { runGitWithAccess } from './gitCredentials'

vi.mock('node:fs/promises', { spy: true })

test('signs in where no program may start from the folder for temporary files', async () => {
  openTestStore()
  const { site, access: token } = await connectTestGitLab()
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
