import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { root } from './setup.mjs'

/** Each TypeScript project is checked in a process of its own. */
export const typeChecks = ['main', 'bridge', 'renderer', 'test'].map(project => [
  `types of ${project}`,
  'tsc',
  '-p',
  project,
])

/** Runs the project's own tools side by side, prints what each said when it ends, and fails when one did. */
export async function runAll(checks) {
  const passed = await Promise.all(checks.map(runOne))
  if (passed.includes(false)) process.exit(1)
}

function runOne([label, tool, ...args]) {
  const started = Date.now()
  const bin = join(root, 'node_modules', '.bin', tool)
  // On Windows it is a script, for which a shell is needed that takes the path for one word.
  const shell = process.platform === 'win32'
  const child = spawn(shell ? `"${bin}"` : bin, args, { cwd: root, shell })
  const output = []
  child.stdout.on('data', piece => output.push(piece))
  child.stderr.on('data', piece => output.push(piece))
  return new Promise(resolve => {
    child.on('close', code => {
      console.log(`${code === 0 ? '✓' : '✗'} ${label} (${((Date.now() - started) / 1000).toFixed(1)} s)`)
      if (code !== 0) console.log(Buffer.concat(output).toString())
      resolve(code === 0)
    })
  })
}
