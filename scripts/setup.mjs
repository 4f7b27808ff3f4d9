import { execFileSync, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))

/** The browsers that the application looks for. Its own list can't be read before the packages are installed. */
const BROWSERS = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'brave-browser',
  'microsoft-edge',
  'microsoft-edge-stable',
]

/** Runs a program in the project's folder and ends this one when it fails. */
export function run(command, args, options = {}) {
  const { status, signal, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options })
  if (error) stop(`${command} could not be started: ${error.message}`)
  if (status !== 0) process.exit(status ?? (signal === 'SIGINT' ? 130 : 1))
}

export function stop(message) {
  console.error(`\n${message}\n`)
  process.exit(1)
}

/** Everything that has to be there before the project's own packages can be used. */
export function setUp() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 20)) {
    stop(`QuartzMill needs Node.js 20.20 or later; this is ${process.versions.node}.`)
  }
  // On Windows these versions delete nothing in a folder like "Jörg", or end there without a word.
  const isFaulty = major === 23 || major === 25 || (major === 24 && minor < 14)
  const folder = [homedir(), root].find(path => /\P{ASCII}/u.test(path))
  if (process.platform === 'win32' && isFaulty && folder) {
    stop(
      `Node.js ${process.versions.node} can't delete files in ${folder}. Install Node.js 24.14 or later, but not 25.`,
    )
  }
  installPackages()
  installBrowser()
}

function installPackages() {
  const wanted = hash([join(root, 'package-lock.json')], [process.version])
  const stamp = join(root, 'node_modules', '.quartzmill')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return
  // The SQLite driver is compiled where no finished one is to be had, which takes these two.
  installDebianPackages(['python3', 'make'].filter(name => !isInstalled(name)))
  console.log('Installing packages …')
  // On Windows npm is a script, which only a shell can run. Node.js warns of arguments that are handed to one apart.
  run('npm ci --no-audit --no-fund --loglevel=error', [], { shell: true })
  writeFileSync(stamp, wanted)
}

/** Where this script can install no browser at all, the application says the same itself. */
const NO_BROWSER =
  'QuartzMill shows its window with Chromium, Google Chrome, Microsoft Edge or Brave, and found none of them. Install one of them (version 147 or later), or name it in CHROME_PATH.'

function installBrowser() {
  if (process.env.CHROME_PATH || !isInstalled('apt-get') || BROWSERS.some(isInstalled)) return
  // Ubuntu's "chromium" is no package but a snap, which may not read the profile.
  if (!installDebianPackages(['chromium']) || !BROWSERS.some(isInstalled)) stop(NO_BROWSER)
}

/** The programs that give tests a machine with sound and a screen, each with its package. */
const MACHINE = { pulseaudio: 'pulseaudio', Xvfb: 'xvfb', openbox: 'openbox', xdotool: 'xdotool' }

/**
 * Tests speak into the machine's microphone and press keys on its windows. Where it has neither, those tests are left
 * out.
 */
export function installTestMachine() {
  if (process.platform !== 'linux') return
  const missing = Object.keys(MACHINE).filter(program => !isInstalled(program))
  installDebianPackages(missing.map(program => MACHINE[program]))
}

/** Installs packages, and answers whether they are there afterwards. Only root on a Debian system may install them. */
function installDebianPackages(names) {
  if (!names.length) return true
  if (!isInstalled('apt-get') || process.getuid?.() !== 0) return false
  console.log(`Installing ${names.join(', ')} …`)
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const aptGet = (...args) =>
    spawnSync('apt-get', ['-qq', ...args], { env, stdio: ['ignore', 'ignore', 'inherit'] })
  aptGet('update')
  return aptGet('install', '-y', '--no-install-recommends', ...names).status === 0
}

function isInstalled(name) {
  try {
    execFileSync(process.platform === 'win32' ? 'where' : 'which', [name], { stdio: 'ignore' })
    return true
  } catch {
    return false
  }
}

const buildStamp = join(root, 'build', '.stamp')

/** Builds the application unless the last build was made from the sources as they are. */
export function buildWhenChanged() {
  if (existsSync(buildStamp) && readFileSync(buildStamp, 'utf8') === hashOfSources()) return
  run(process.execPath, ['scripts/build.mjs'])
}

/** Takes what `hashOfSources` said before the build began: they may have changed since. */
export function noteBuild(builtFrom) {
  writeFileSync(buildStamp, builtFrom)
}

export function hashOfSources() {
  const folders = ['shared', 'bridge', 'main', 'platform', 'renderer', 'scripts']
  const files = folders.flatMap(folder => filesBelow(join(root, folder)))
  return hash([...files, join(root, 'package-lock.json'), join(root, 'vite.config.ts')])
}

function filesBelow(folder) {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile() && !/\.test\.tsx?$/.test(entry.name))
    .map(entry => join(entry.parentPath, entry.name))
    .sort()
}

function hash(files, others = []) {
  const sum = createHash('sha256')
  for (const file of files) {
    if (statSync(file).isFile()) sum.update(relative(root, file)).update(readFileSync(file))
  }
  return sum.update(others.join()).digest('hex')
}
