import { buildWhenChanged, run, setUp } from './setup.mjs'

setUp()
const { runAll } = await import('./runAll.mjs')
await runAll([
  ...['main', 'bridge', 'renderer', 'test'].map(project => [`types of ${project}`, 'tsc', '-p', project]),
  ['lint', 'biome', 'check', '--error-on-warnings', '.'],
  ['unused code', 'knip'],
])
buildWhenChanged()
run('npx', ['vitest', 'run', ...process.argv.slice(2)])
