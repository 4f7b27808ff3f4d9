import { runAll, typeChecks } from './runAll.mjs'
import { buildWhenChanged, installTestMachine, run, setUp } from './setup.mjs'

setUp()
installTestMachine()
await runAll([...typeChecks, ['lint', 'biome', 'check', '--error-on-warnings', '.'], ['unused code', 'knip']])
buildWhenChanged()
run('npx', ['vitest', 'run', ...process.argv.slice(2)])
