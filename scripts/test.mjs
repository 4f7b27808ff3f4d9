/*
 * Checks types, lint and unused code first, since runAll ends the process when one fails, then
 * builds if needed and hands the remaining command-line arguments to Vitest.
 */
import { runAll, typeChecks } from './runAll.mjs'
import { buildWhenChanged, installTestMachine, run, setUp } from './setup.mjs'

setUp()
installTestMachine()
await runAll([...typeChecks, ['lint', 'biome', 'check', '--error-on-warnings', '.'], ['unused code', 'knip']])
buildWhenChanged()
run(process.execPath, ['node_modules/vitest/vitest.mjs', 'run', ...process.argv.slice(2)])
