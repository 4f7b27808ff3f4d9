import { readdirSync, readFileSync } from 'node:fs'
import { join, posix } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'

/** What the code of each folder may import besides its own. */
const NEIGHBOURS = {
  shared: [],
  platform: [],
  bridge: ['shared'],
  main: ['shared', 'platform'],
  renderer: ['shared'],
} as Record<string, string[]>

/** From top to bottom: a room stands on those below it and knows nothing of those above it or beside it. */
const ROOMS = {
  main: [
    'index',
    'shell',
    'standups assistant',
    'insights',
    'atlassian gitlab gateway speech cloud',
    'sync links',
    'http store',
    'log',
  ],
  // Every other folder of the page is a screen, and so is each folder of "work".
  renderer: ['main gallery', 'shell', '', 'model', 'foundation'],
} as Record<string, string[]>
const SCREENS = 2

const root = fileURLToPath(new URL('..', import.meta.url))
const isForTests = (file: string) => /\.test\.|\/testing(\/|\.|$)/.test(file)

/** The row of a file's room, and its name. */
function roomOf(file: string): { row: number; room: string } {
  const [side = '', first = '', second] = file.replace(/\.tsx?$/, '').split('/')
  const row = ROOMS[side]!.findIndex(rooms => rooms.split(' ').includes(first))
  if (row < 0 && side === 'main') throw new Error(`${file} stands in a room that the table doesn't have.`)
  if (row >= 0) return { row, room: first }
  return { row: SCREENS, room: first === 'work' ? `work/${second}` : first }
}

function isAllowed(file: string, imported: string): boolean {
  const [from = '', to = ''] = [file, imported].map(path => path.split('/')[0])
  if (isForTests(imported) && !file.startsWith('renderer/gallery/')) return false
  if (from !== to) return NEIGHBOURS[from]!.includes(to)
  if (!ROOMS[from]) return true
  const [above, below] = [roomOf(file), roomOf(imported)]
  return above.room === below.room || above.row < below.row
}

test.each(Object.keys(NEIGHBOURS))('%s/ imports only what stands below', folder => {
  const files = readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
    .map(file => posix.join(folder, file.replaceAll('\\', '/')))
    .filter(file => /\.tsx?$/.test(file) && !isForTests(file))
  const wrong = files.flatMap(file =>
    [...readFileSync(join(root, file), 'utf8').matchAll(/\b(?:from|import)\s*\(?\s*'(\.[^']*)(?<!\.json)'/g)]
      .map(([, path = '']) => posix.join(posix.dirname(file), path))
      .filter(imported => !isAllowed(file, imported))
      .map(imported => `${file} imports ${imported}`),
  )
  expect(wrong).toEqual([])
})
