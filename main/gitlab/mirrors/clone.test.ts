/*
 * Runs the clone and fetch functions with real git processes against a GitLab test server, and
 * checks what they leave in the store, on the disk and in the process list. Most tests start from
 * a project with one commit, "One", and push "Two" later to see whether an update arrives. Where
 * timing matters, the server holds back a reply, so that git is surely at work while the test
 * looks, pushes or cancels.
 */
import { execFileSync } from 'node:child_process'
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dataFolder } from '../../../platform'
import { serveReplies } from '../../../test/support/serveReplies'
import { removeConnectionFromDb } from '../../store/connections/connections'
import {
  getGitLabProjectFromDb,
  updateGitLabProjectMirror,
  upsertGitLabProjects,
} from '../../store/gitlab/gitlabProjects'
import { openTestStore, reopenTestStore } from '../../store/testing/openTestStore'
import { listGitLabProjects } from '../client/projects'
import { removeMirrors } from '../removeMirrors'
import { connectTestGitLab, storeTestProject } from '../testing'
import { cloneGitLabMirror, fetchGitLabMirror } from './cloneGitLabMirror'
import { mirrorRefsDigest, mirrorsFolder } from './mirrorFolder'
import { cancelGitLabMirrorJob } from './mirrorJobs'

// Vitest would call a function returned from here as a cleanup, so `void` drops the result.
beforeEach(() => void openTestStore())
afterEach(() => vi.unstubAllEnvs())

/**
 * The requests by which git fetches refs and objects, after its first GET. Holding one catches git
 * in the middle of its work.
 */
const PACK = /^POST .*git-upload-pack/

async function connectProject() {
  const connected = await connectTestGitLab()
  const { site, connection, access } = connected
  await site.push({ message: 'One', files: { 'a.txt': 'one\n' } })
  const project = storeTestProject(connected)
  const request = [{ connection, access }, project] as const
  // `stored` reads the record anew at each call, because `project` stays as it was before the
  // clone.
  return { ...connected, project, request, stored: () => getGitLabProjectFromDb(project.id)! }
}

/** Windows has no program that lists all processes with their arguments. */
const hasProcessList = process.platform !== 'win32'

/** Command lines of all processes, as anyone on this machine can read them. */
const processes = () => execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' })

const subjectsIn = (mirrorPath: string, branch = 'main') =>
  execFileSync('git', ['-C', mirrorPath, 'log', '--format=%s', branch], { encoding: 'utf8' })
    .trim()
    .split('\n')

/**
 * Turns success and failure alike into a string. A job that fails while the test is busy elsewhere
 * is thereby handled already, and doesn't count as an unhandled rejection.
 */
const endOf = (work: Promise<unknown>) =>
  work.then(
    () => 'done',
    error => error.message as string,
  )

test.runIf(hasProcessList)('clones a private repository and leaves its password nowhere', async () => {
  const { site, request, access, stored } = await connectProject()
  const home = mkdtempSync(join(dataFolder(), 'home-'))
  // Git is set up as by people who keep passwords in a file, and who have it write down what it does.
  writeFileSync(join(home, '.gitconfig'), '[credential]\n\thelper = store\n')
  // Git reads its settings from this folder, and temporary files go there too. It lies in the data
  // folder, so the search below covers it.
  vi.stubEnv('HOME', home)
  vi.stubEnv('TMPDIR', home)
  vi.stubEnv('GIT_TRACE_CURL', join(home, 'trace'))
  // Git normally masks credentials in its trace. With 0 it would write them out, and the search
  // would find them.
  vi.stubEnv('GIT_TRACE_REDACT', '0')
  const held = site.hold(PACK)
  const cloned = cloneGitLabMirror(...request)
  await held.arrived
  // The address as git gets it, with the user's name but no password.
  const address = `${site.url}/quartz/shop.git`.replace('//', '//oauth2@')
  const started = processes()
    .split('\n')
    .filter(line => line.includes(address))
  // Proves that the list shows the running git. Otherwise the next check would also pass on an
  // empty list.
  expect(started).not.toEqual([])
  expect(started.filter(line => line.includes(access))).toEqual([])
  expect(stored().mirrorStatus).toBe('cloning')
  held.release()

  const mirrorPath = await cloned
  expect(stored()).toMatchObject({ mirrorStatus: 'ready', mirrorPath, lastFetchedAt: expect.any(String) })
  const files = readdirSync(dataFolder(), { recursive: true, withFileTypes: true }).filter(file =>
    file.isFile(),
  )
  const revealing = files.filter(file => {
    // latin1 turns each byte into one character, so packs and the database can be searched like
    // text. The second form is the one in which HTTP Basic sends name and password.
    const content = readFileSync(join(file.parentPath, file.name), 'latin1')
    // The connection's secret is stored too, but encrypted, so that only its plain text would be found.
    return content.includes(access) || content.includes(btoa(`oauth2:${access}`))
  })
  expect(revealing.map(({ name }) => name)).toEqual([])
  expect(readdirSync(home).filter(name => name.startsWith('quartzmill-askpass-'))).toEqual([])
})

test('a redirect carries the token to no other server', async () => {
  const { site, request } = await connectProject()
  const stranger = await serveReplies([])
  // Sends git on to the other server with its very first request, the one for the refs.
  site.on(/info\/refs/, ({ path }) => ({ status: 302, headers: { location: `${stranger.url}${path}` } }))
  await expect(cloneGitLabMirror(...request)).rejects.toThrow()
  // Not even a request without the token may arrive there.
  expect(stranger.asked).toEqual([])
})

test('no id leads to a folder outside of the mirrors', () => {
  const folder = join(dataFolder(), 'git-mirrors')
  // Whatever the id, the folder must lie directly in `git-mirrors`, neither higher up nor deeper.
  for (const id of ['..', '../..', '/etc', 'a/../../b', '.']) expect(dirname(mirrorsFolder(id))).toBe(folder)
  expect(() => mirrorsFolder('')).toThrow('has no id')
})

test('a second clone waits for the first, and then fetches', async () => {
  const { site, request, stored } = await connectProject()
  const held = site.hold(PACK)
  const both = [cloneGitLabMirror(...request), cloneGitLabMirror(...request)]
  await held.arrived
  // Pushed while the first clone is held. Whether or not that one still gets it, the second job
  // runs later and has to bring it.
  await site.push({ message: 'Two', files: { 'a.txt': 'two\n' } })
  held.release()
  const [mirrorPath] = await Promise.all(both)
  expect(subjectsIn(mirrorPath!)).toEqual(['Two', 'One'])

  // A fetch that finds nothing new must leave the digest as it is.
  const digest = await mirrorRefsDigest(mirrorPath!)
  await fetchGitLabMirror(...request)
  expect(await mirrorRefsDigest(mirrorPath!)).toBe(digest)
  site.users[0]!.token = 'changed'
  expect(await endOf(fetchGitLabMirror(...request))).toContain('HTTP Basic: Access denied')
  // A refused token says nothing against the copy on the disk, so it stays usable.
  expect(stored().mirrorStatus).toBe('ready')
})

const CANCELLED = 'Git operation cancelled.'

// The first of `ends` belongs to the clone with the sync's signal, the second to the one that
// waits behind it without a signal. Only a stopped sync spares the waiting one, which then clones
// to the end.
test.runIf(hasProcessList).each([
  { who: 'Stop in the list', ends: [CANCELLED, CANCELLED] },
  { who: 'a stopped sync', ends: [CANCELLED, 'done'] },
  { who: 'a removed connection', ends: [CANCELLED, CANCELLED] },
])('$who ends its git with all that it has started', async ({ who, ends }) => {
  const { site, connection, project, request, stored } = await connectProject()
  const sync = new AbortController()
  const held = site.hold(PACK)
  const clones = [sync.signal, undefined].map(signal => endOf(cloneGitLabMirror(...request, signal)))
  await held.arrived
  if (who === 'Stop in the list') expect(cancelGitLabMirrorJob(project.id)).toBe(true)
  if (who === 'a stopped sync') sync.abort()
  if (who === 'a removed connection') {
    removeConnectionFromDb(connection.id)
    await removeMirrors(connection.id)
    // The folder has to be gone while the server still holds its reply, so the removal can't
    // depend on git ending by itself.
    expect(existsSync(join(dataFolder(), 'git-mirrors', connection.id))).toBe(false)
  }
  held.release()
  expect(await Promise.all(clones)).toEqual(ends)
  // Git hands the address on to its helper processes, so this text finds them as well as git
  // itself. They may take a moment to end, hence the polling.
  const host = `@${new URL(site.url).host}`
  await expect.poll(processes).not.toContain(host)
  // With both jobs over, there is nothing left to cancel.
  expect(cancelGitLabMirrorJob(project.id)).toBe(false)
  // After a stopped sync the second clone sets the project to ready again, so this state can't be
  // expected in every case.
  if (who === 'Stop in the list')
    expect(stored()).toMatchObject({ mirrorStatus: 'error', mirrorError: CANCELLED })
})

test('says what is in the way of a clone', async () => {
  const connected = await connectTestGitLab()
  const { connection, access, site } = connected
  const [shop] = site.projects
  const clone = (values: Parameters<typeof storeTestProject>[2]) =>
    endOf(cloneGitLabMirror({ connection, access }, storeTestProject(connected, shop, values)))
  const limit = 500 * 1024 * 1024
  // One byte above the limit is refused, though it still rounds to 500 MB in the message. Exactly
  // 500 MB gets as far as the server further down.
  expect(await clone({ repositorySizeBytes: limit + 1 })).toBe(
    'Repository is about 500 MB. Clone is disabled above 500 MB; use API-only sync.',
  )
  // The size of 1 passes the size check, so that it is the address that gets refused.
  for (const cloneUrlHttps of [undefined, 'http://gitlab.example/a.git', 'file:///etc', 'ext::sh -c ls'])
    expect(await clone({ cloneUrlHttps, repositorySizeBytes: 1 })).toBe(
      'This project has no HTTPS clone URL.',
    )

  shop!.switchedOff = ['repository']
  const refused = await clone({ repositorySizeBytes: limit })
  // Git's own line "Cloning into …" is cut from the message, which leaves the server's words and
  // git's verdict.
  expect(refused.split('\n')).toEqual([
    'remote: You are not allowed to download code from this project.',
    expect.stringMatching(/^fatal: unable to access .* 403$/),
  ])
  // Without a PATH no git is found. This comes last because the clones above need one.
  vi.stubEnv('PATH', '')
  expect(await clone({})).toBe('git is not available on PATH. Install git or use API-only commit sync.')
})

test('a connection that is lost does not block the next sync', async () => {
  const { site, request, stored } = await connectProject()
  // Lets git give up on a stalled transfer after a second, which keeps the test short.
  vi.stubEnv('GIT_HTTP_LOW_SPEED_TIME', '1')
  const recover = site.on(PACK, async (_, answer) => ({ ...(await answer()), cut: 'stall' }))
  expect(await endOf(cloneGitLabMirror(...request))).toContain('Operation too slow')
  expect(stored().mirrorStatus).toBe('error')
  // Takes the stalling reply away again, so that the next clone gets a whole one.
  recover()
  // A busy machine may be slower than the patience that was set, so the usual one counts again.
  vi.unstubAllEnvs()
  expect(await endOf(cloneGitLabMirror(...request))).toBe('done')
})

test('a project that has moved keeps its code, whoever has taken its old path', async () => {
  const connected = await connectProject()
  const { site, request, connection } = connected
  const mirrorPath = await cloneGitLabMirror(...request)
  const [shop] = site.projects
  // The server still knows the project by its old path, so the fetch right after the move works
  // although the store hasn't heard of it yet.
  Object.assign(shop!, { path: 'quartz/store', earlierPaths: ['quartz/shop'] })
  await site.push({ message: 'Two', files: { 'a.txt': 'two\n' } })
  await fetchGitLabMirror(...request)
  expect(subjectsIn(mirrorPath)).toEqual(['Two', 'One'])

  const other = site.addProject({ path: 'quartz/shop' })
  await site.push({ message: "Another project's" }, other)
  // Now the old path leads to someone else's code. The store learns the new path first, and the
  // fetch must not bring in the other project's commit.
  upsertGitLabProjects(connection.id, await listGitLabProjects(request[0]))
  await fetchGitLabMirror(...request)
  expect(subjectsIn(mirrorPath)).toEqual(['Two', 'One'])
})

const DAMAGED = 'The local copy is damaged. Clone it again.'

test.each([
  { what: 'deleted', part: '.' },
  { what: 'damaged', part: 'HEAD' },
  { what: 'robbed of its settings', part: 'config' },
])('a clone that was $what says so, and can be made again', async ({ part }) => {
  const { site, request, stored } = await connectProject()
  const mirrorPath = await cloneGitLabMirror(...request)
  rmSync(join(mirrorPath, part), { recursive: true })
  await site.push({ message: 'Two', files: { 'a.txt': 'two\n' } })
  expect(await endOf(fetchGitLabMirror(...request))).toBe(DAMAGED)
  expect(stored()).toMatchObject({ mirrorStatus: 'error', mirrorError: DAMAGED })
  // The failed fetch has set the status to error, so this call makes a new clone and doesn't try
  // to update the broken one.
  expect(subjectsIn(await cloneGitLabMirror(...request))).toEqual(['Two', 'One'])
  expect(stored().mirrorStatus).toBe('ready')
})

test('a server that refuses says nothing of the clone', async () => {
  const { site, request, stored } = await connectProject()
  // The copy is damaged on purpose. Both refusals must still be reported as such and leave the
  // status at ready, since a fetch that was turned away proves nothing about the copy.
  rmSync(join(await cloneGitLabMirror(...request), 'objects/pack'), { recursive: true })
  const [{ connection }, project] = request
  const refused = fetchGitLabMirror({ connection, access: 'revoked' }, project)
  expect(await endOf(refused)).toContain('Authentication failed')
  site.projects[0]!.switchedOff = ['repository']
  expect(await endOf(fetchGitLabMirror(...request))).toContain('unable to access')
  expect(stored().mirrorStatus).toBe('ready')
})

test('locks that an ended git left behind are in the way of no fetch', async () => {
  const { site, project, request, stored } = await connectProject()
  const mirrorPath = await cloneGitLabMirror(...request)
  const locks = ['config.lock', 'refs/heads/main.lock'].map(name => join(mirrorPath, name))
  const elsewhere = mkdtempSync(join(dataFolder(), 'elsewhere-'))
  // A file that merely ends in `.lock`, outside of the mirror but reachable through a link in it.
  // Clearing the locks must not follow the link.
  writeFileSync(join(elsewhere, 'yarn.lock'), '')
  // The type matters on Windows only, where a junction needs no special rights.
  symlinkSync(elsewhere, join(mirrorPath, 'linked'), 'junction')
  const leave = (age: number) => {
    for (const lock of locks) {
      writeFileSync(lock, '')
      // Sets the time of change back by `age` milliseconds, so the lock looks as if it had lain
      // there that long.
      utimesSync(lock, new Date(), new Date(Date.now() - age))
    }
  }
  await site.push({ message: 'Two', files: { 'a.txt': 'two\n' } })
  // With another address in its settings, the fetch has to write the config file, and so runs into
  // `config.lock`.
  execFileSync('git', ['-C', mirrorPath, 'remote', 'set-url', 'origin', `${site.url}/earlier.git`])
  // A new lock may belong to another git that is at work.
  leave(0)
  expect(await endOf(fetchGitLabMirror(...request))).toContain('could not lock config file')
  expect(stored().mirrorStatus).toBe('ready')
  // At 61 seconds the same locks no longer count as another git's, and the fetch gets past them.
  leave(61_000)
  expect(await endOf(fetchGitLabMirror(...request))).toBe('done')

  const held = site.hold(/git-upload-pack/)
  const stopped = endOf(fetchGitLabMirror(...request))
  await held.arrived
  // These locks are new, yet they must go: they appear while the job's own git is at work, and
  // that git is then ended.
  leave(0)
  cancelGitLabMirrorJob(project.id)
  held.release()
  expect(await stopped).toBe(CANCELLED)
  expect(locks.filter(lock => existsSync(lock))).toEqual([])
  expect(readdirSync(elsewhere)).toEqual(['yarn.lock'])
})

test('a branch that can be no file keeps no other branch away', async () => {
  const { site, request } = await connectProject()
  const mirrorPath = await cloneGitLabMirror(...request)
  // A folder that another branch needs is in the way of this one, as on systems where "Feature" and "feature" are one.
  mkdirSync(join(mirrorPath, 'refs/heads/late'))
  // Git would clear away an empty folder that is in the way of a branch. The file in it prevents
  // that.
  writeFileSync(join(mirrorPath, 'refs/heads/late/other.lock'), '')
  await site.push([
    { message: 'Late', files: { 'b.txt': 'b\n' }, branch: 'late' },
    { message: 'Two', files: { 'a.txt': 'two\n' } },
  ])
  const [, major, minor] = /(\d+)\.(\d+)/.exec(execFileSync('git', ['--version'], { encoding: 'utf8' }))!
  // Git 2.45 gives false and has to name the branch it couldn't write, while 2.46 and 3.0 give
  // true and have to manage both branches.
  const hasTables = Number(major) > 2 || Number(minor) >= 46
  const ended = await endOf(fetchGitLabMirror(...request))
  expect(ended).toEqual(hasTables ? 'done' : expect.stringContaining("cannot lock ref 'refs/heads/late'"))
  // Whichever way the fetch ends, the main branch must be up to date.
  expect(subjectsIn(mirrorPath)).toEqual(['Two', 'One'])
  if (hasTables) expect(subjectsIn(mirrorPath, 'late')).toEqual(['Late', 'One'])
})

test('what killed clones left goes with the next one', async () => {
  const { request } = await connectProject()
  const mirrorPath = await cloneGitLabMirror(...request)
  const left = `${mirrorPath}.left`
  // The first folder has the mirror's name and a dot, as unfinished clones do. The second only
  // begins with the same digits and belongs to no clone of this mirror.
  for (const folder of [left, `${mirrorPath}1`]) mkdirSync(join(folder, 'objects'), { recursive: true })
  // Without its folder the mirror isn't healthy, so the next call clones and doesn't just fetch.
  rmSync(mirrorPath, { recursive: true })
  await cloneGitLabMirror(...request)
  // The mirror "41" is back and its neighbour "411" untouched, while "41.left" is gone.
  expect(readdirSync(dirname(mirrorPath)).toSorted()).toEqual(['41', '411'])
})

test('a clone that the end of the application cut short can be made again', async () => {
  const { project, stored } = await connectProject()
  updateGitLabProjectMirror(project.id, { mirrorStatus: 'cloning' })
  // Opening the store again stands for a restart. No git can be at work for a project that was
  // still cloning, so it has to come back as cancelled.
  reopenTestStore()
  expect(stored()).toMatchObject({ mirrorStatus: 'error', mirrorError: CANCELLED })
})
