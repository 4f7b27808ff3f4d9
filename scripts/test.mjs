import { runAll, typeChecks } from './runAll.mjs'
import { buildWhenChanged, run, setUp } from './setup.mjs'

setUp()
await runAll([...typeChecks, ['lint', 'biome', 'check', '--error-on-warnings', '.'], ['unused code', 'knip']])
buildWhenChanged()
run('npx', ['vitest', 'run', ...process.argv.slice(2)])
