import { runAll, typeChecks } from './runAll.mjs'
import { buildWhenChanged, installSoundServer, run, setUp } from './setup.mjs'

setUp()
installSoundServer()
await runAll([...typeChecks, ['lint', 'biome', 'check', '--error-on-warnings', '.'], ['unused code', 'knip']])
buildWhenChanged()
run('npx', ['vitest', 'run', ...process.argv.slice(2)])
