/*
 * Checks where a stored path leads in today's data folder, first with plain texts and then with a
 * real link on disk. Each test begins by opening a test store.
 */
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { dataFolder } from '../../platform/folders'
import { ownFile } from './ownFile'
import { openTestStore } from './testing/openTestStore'

beforeEach(() => void openTestStore())

// `/quartzmill.sqlite` splits into an empty part and a name, and the bare name is a single part,
// so neither gives a folder and a file.
test.each([
  ['/home/ada/.config/QuartzMill/standup-assets/face.png', 'standup-assets/face.png'],
  ['C:\\Users\\ada\\AppData\\Roaming\\QuartzMill\\standup-assets\\face.png', 'standup-assets/face.png'],
  ['/home/ada/../face.png', ''],
  ['/home/ada/standup-assets/..', ''],
  ['/quartzmill.sqlite', ''],
  ['quartzmill.sqlite', ''],
  ['', ''],
])('finds "%s" in the data folder of today or nowhere', (stored, place) => {
  // An empty `place` stays empty here; joined, it would give the data folder itself.
  expect(ownFile(stored)).toBe(place && join(dataFolder(), place))
})

test('follows no link out of the data folder', () => {
  const [folder, other] = ['standup-assets', 'other'].map(name => join(dataFolder(), name)) as [
    string,
    string,
  ]
  mkdirSync(other)
  writeFileSync(join(other, 'face.png'), '')
  // Windows makes a junction without special rights; other systems ignore the type.
  symlinkSync(other, folder, 'junction')
  expect(ownFile('/standup-assets/face.png')).toBe('')
  expect(ownFile('/other/face.png')).toBe(join(other, 'face.png'))
})
